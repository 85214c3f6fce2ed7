; The Setup file: unpacks the application into a new temp folder, runs it there and removes the folder again.
; It shows nothing itself. The application sees the PORTABLE_ variables and so knows that it is the Setup.
Target amd64-unicode
!include FileFunc.nsh

Name "${NAME}"
OutFile "${OUT}"
Icon "${ICON}"
!if ${COMPRESS} == yes
  ; Denser kinds take ten seconds to unpack, and nothing shows until then.
  SetCompressor zlib
!else
  SetCompress off
!endif
RequestExecutionLevel user
SilentInstall silent

VIProductVersion "${NUMBERS}"
VIAddVersionKey ProductName "${NAME}"
VIAddVersionKey CompanyName "${PUBLISHER}"
VIAddVersionKey LegalCopyright "${PUBLISHER}"
VIAddVersionKey FileDescription "${NAME} Setup"
VIAddVersionKey FileVersion "${VERSION}"
VIAddVersionKey ProductVersion "${VERSION}"

Section
  InitPluginsDir
  SetOutPath "$PLUGINSDIR\app"
  ; Other programs' sandboxes may have left damaged rights on the folders above, under which Electron's page
  ; processes cannot read their own files: no window would ever show.
  nsExec::Exec '"$SYSDIR\icacls.exe" "$PLUGINSDIR\app" /grant "*S-1-15-2-2:(OI)(CI)(RX)"'
  Pop $0
  ClearErrors
  File /r "${PAYLOAD}\*"
  ; A silent installer passes over a file that it cannot write.
  IfErrors 0 unpacked
    SetOutPath $TEMP
    MessageBox MB_ICONSTOP "Zolvarin Setup could not unpack its files. Free some space on the system drive, then try again."
    SetErrorLevel 2
    Return
  unpacked:

  System::Call 'kernel32::SetEnvironmentVariable(t "PORTABLE_EXECUTABLE_FILE", t "$EXEPATH")'
  System::Call 'kernel32::SetEnvironmentVariable(t "PORTABLE_EXECUTABLE_DIR", t "$EXEDIR")'
  System::Call 'kernel32::SetEnvironmentVariable(t "PORTABLE_EXECUTABLE_APP_FILENAME", t "Zolvarin")'

  ; NSIS has cut /D= off its own copy of the command line.
  System::Call 'kernel32::GetCommandLine() t .r1'
  StrCpy $CMDLINE $1
  ${GetParameters} $1

  ; A working folder cannot be removed.
  SetOutPath $TEMP
  ClearErrors
  ExecWait '"$PLUGINSDIR\app\Zolvarin.exe" $1' $0
  IfErrors 0 started
    MessageBox MB_ICONSTOP "Zolvarin Setup could not be started: look whether a virus scanner has stopped it, then try again."
    StrCpy $0 2
  started:
  SetErrorLevel $0
SectionEnd
