// The host tool. Copied to the install root as Zolvarin.exe it is the launcher stub, which starts the current
// version. Under either name it answers three verbs:
//   list-processes <output file>      stamp-shortcut <link> <identity>      cleanup <manifest>
// It runs at every start of the hub and needs COM, hence C. It ends at once, so it frees no memory.
#define COBJMACROS
#define _WIN32_WINNT 0x0A00
#include <windows.h>

#include <initguid.h>
#include <propkey.h>
#include <shlobj.h>
#include <shlwapi.h>
#include <stdbool.h>
#include <stdio.h>
#include <stdlib.h>
#include <tlhelp32.h>
#include <wchar.h>
#include <winternl.h>

#define APP_EXE L"Zolvarin.exe"
#define LONGEST_PATH 32768

typedef const wchar_t *Text;

// ---------------------------------------------------------------- texts and files

static wchar_t *newText(size_t length) {
  wchar_t *text = calloc(length + 1, sizeof(wchar_t));
  if (!text) ExitProcess(1);
  return text;
}

static wchar_t *concat(Text first, Text second, Text third) {
  return wcscat(wcscat(wcscpy(newText(wcslen(first) + wcslen(second) + wcslen(third)), first), second), third);
}

static wchar_t *join(Text folder, Text name) { return concat(folder, L"\\", name); }

static wchar_t *parentOf(Text path) {
  wchar_t *parent = concat(path, L"", L""), *last = wcsrchr(parent, L'\\');
  if (last) *last = 0;
  return parent;
}

static bool exists(Text path) { return GetFileAttributesW(path) != INVALID_FILE_ATTRIBUTES; }

static int compareNames(Text one, Text other) { return CompareStringOrdinal(one, -1, other, -1, TRUE) - CSTR_EQUAL; }

static bool isDots(Text name) { return !wcscmp(name, L".") || !wcscmp(name, L".."); }

// A small UTF-8 file; NULL when it cannot be read. Its writer may replace it meanwhile.
static Text readText(Text path) {
  DWORD sharing = FILE_SHARE_READ | FILE_SHARE_WRITE | FILE_SHARE_DELETE;
  HANDLE file = CreateFileW(path, GENERIC_READ, sharing, NULL, OPEN_EXISTING, 0, NULL);
  if (file == INVALID_HANDLE_VALUE) return NULL;
  DWORD size = GetFileSize(file, NULL);
  char *bytes = size < 1 << 24 ? malloc(size + 1) : NULL;
  bool isRead = bytes && ReadFile(file, bytes, size, &size, NULL);
  CloseHandle(file);
  if (!isRead) return NULL;
  wchar_t *text = newText(size);
  MultiByteToWideChar(CP_UTF8, 0, bytes, size, text, size);
  return text;
}

// ---------------------------------------------------------------- JSON
// Each skip answers the place after what it has passed, or NULL where the text is no JSON.

static Text skipBlanks(Text at) { return at + wcsspn(at, L" \t\r\n"); }

// Writes the string's letters to `out` when there is one.
static Text skipString(Text at, wchar_t *out) {
  static Text escapes = L"\"\\/bfnrt", meanings = L"\"\\/\b\f\n\r\t";
  if (*at++ != L'"') return NULL;
  while (*at != L'"') {
    wchar_t letter = *at++;
    if (letter < L' ') return NULL;
    if (letter == L'\\' && *at == L'u') {
      if (wcsspn(at + 1, L"0123456789abcdefABCDEF") < 4) return NULL;
      letter = wcstol((wchar_t[]){at[1], at[2], at[3], at[4], 0}, NULL, 16);
      // A zero would cut a path short, and the shorter path is another one.
      if (!letter) letter = L'?';
      at += 5;
    } else if (letter == L'\\') {
      Text escape = *at ? wcschr(escapes, *at++) : NULL;
      if (!escape) return NULL;
      letter = meanings[escape - escapes];
    }
    if (out) *out++ = letter;
  }
  return at + 1;
}

static Text skipValue(Text at, int depth) {
  if (*at == L'"') return skipString(at, NULL);
  if (!wcsncmp(at, L"true", 4) || !wcsncmp(at, L"null", 4)) return at + 4;
  if (!wcsncmp(at, L"false", 5)) return at + 5;
  if (*at == L'-' || (*at >= L'0' && *at <= L'9')) return at + wcsspn(at, L"0123456789+-.eE");
  if ((*at != L'{' && *at != L'[') || depth > 64) return NULL;

  wchar_t end = *at == L'{' ? L'}' : L']';
  at = skipBlanks(at + 1);
  if (*at == end) return at + 1;
  for (;; at = skipBlanks(at + 1)) {
    if (end == L'}') {
      if (!(at = skipString(at, NULL)) || *(at = skipBlanks(at)) != L':') return NULL;
      at = skipBlanks(at + 1);
    }
    if (!(at = skipValue(at, depth + 1))) return NULL;
    if (*(at = skipBlanks(at)) == end) return at + 1;
    if (*at != L',') return NULL;
  }
}

// The file's one object; NULL when it holds anything else, or only a part of it.
static Text readObject(Text path) {
  Text text = readText(path);
  if (!text || *(text = skipBlanks(text)) != L'{') return NULL;
  Text end = skipValue(text, 0);
  return end && !*skipBlanks(end) ? text : NULL;
}

// NULL when the value is no string.
static Text stringAt(Text value) {
  Text end = value ? skipString(value, NULL) : NULL;
  if (!end) return NULL;
  wchar_t *text = newText(end - value);
  skipString(value, text);
  return text;
}

// Within a checked object or list: what follows this name or value and the sign after it.
static Text nextAfter(Text value) {
  Text at = skipBlanks(skipValue(value, 0));
  return *at == L',' || *at == L':' ? skipBlanks(at + 1) : at;
}

static Text member(Text object, Text name) {
  Text found = NULL;
  for (Text at = object ? skipBlanks(object + 1) : L""; *at == L'"'; at = nextAfter(nextAfter(at))) {
    if (!wcscmp(stringAt(at), name)) found = nextAfter(at);
  }
  return found;
}

// ---------------------------------------------------------------- the current version
// The same rule as the Setup's: the pointer's folder when it is complete, else the highest complete one.

static bool isComplete(Text folder) {
  return exists(join(folder, L"payload-complete.json")) && exists(join(folder, APP_EXE));
}

// The folder that a field of the pointer names: a bare name, never a path.
static Text pointedFolder(Text root, Text field) {
  Text name = stringAt(member(readObject(join(root, L"current.json")), field));
  return name && *name && !isDots(name) && !wcspbrk(name, L"\\/:") ? join(join(root, L"versions"), name) : NULL;
}

typedef struct {
  double numbers[3];
} Version;

// The leading digits of the first three pieces; a prerelease tag does not count.
static Version versionOf(Text folder, Text name) {
  Text at = stringAt(member(readObject(join(folder, L"payload-complete.json")), L"version"));
  if (!at) at = name;
  if (*at == L'v' || *at == L'V') at++;
  Version version = {0};
  for (int piece = 0; piece < 3 && at; piece++) {
    for (; *at >= L'0' && *at <= L'9'; at++) version.numbers[piece] = version.numbers[piece] * 10 + (*at - L'0');
    if ((at = wcschr(at, L'.'))) at++;
  }
  return version;
}

static int compareVersions(Version one, Version other) {
  for (int piece = 0; piece < 3; piece++) {
    if (one.numbers[piece] != other.numbers[piece]) return one.numbers[piece] > other.numbers[piece] ? 1 : -1;
  }
  return 0;
}

static Text currentFolder(Text root) {
  Text pointed = pointedFolder(root, L"dir");
  if (pointed && isComplete(pointed)) return pointed;

  Text versions = join(root, L"versions"), best = NULL;
  Version highest = {0};
  WIN32_FIND_DATAW entry;
  HANDLE listing = FindFirstFileW(join(versions, L"*"), &entry);
  if (listing == INVALID_HANDLE_VALUE) return NULL;
  do {
    Text folder = join(versions, entry.cFileName);
    if (isDots(entry.cFileName) || entry.dwFileAttributes & FILE_ATTRIBUTE_REPARSE_POINT || !isComplete(folder)) continue;
    Version version = versionOf(folder, entry.cFileName);
    int order = best ? compareVersions(version, highest) : 1;
    // Among equals the first by name wins, in whatever order the drive lists them.
    if (order > 0 || (order == 0 && compareNames(folder, best) < 0)) {
      best = folder;
      highest = version;
    }
  } while (FindNextFileW(listing, &entry));
  FindClose(listing);
  return best;
}

// ---------------------------------------------------------------- the launcher stub

static bool tellUser(Text sentence) {
  MessageBoxW(NULL, sentence, L"Zolvarin", MB_ICONERROR);
  return false;
}

// Passes its own arguments on unchanged and does not wait.
static bool startFrom(Text folder) {
  Text program = join(folder, APP_EXE);
  wchar_t *commandLine = concat(concat(L"\"", program, L"\""), L" ", PathGetArgsW(GetCommandLineW()));
  STARTUPINFOW startup = {.cb = sizeof startup};
  PROCESS_INFORMATION started;
  if (!CreateProcessW(program, commandLine, NULL, NULL, FALSE, 0, NULL, NULL, &startup, &started)) return false;
  AllowSetForegroundWindow(started.dwProcessId);
  return true;
}

static bool startCurrentVersion(void) {
  enum { TRIES = 15, PAUSE_MS = 200 };
  wchar_t *self = newText(LONGEST_PATH);
  GetModuleFileNameW(NULL, self, LONGEST_PATH);
  Text folder = NULL;
  // A virus scanner may hold new files for a moment.
  for (int tries = 0; tries < TRIES; tries++) {
    if (tries) Sleep(PAUSE_MS);
    folder = currentFolder(parentOf(self));
    if (folder && startFrom(folder)) return true;
  }
  return tellUser(
      folder ? L"Zolvarin could not be started. Run its Setup again to repair it: your library is kept."
             : L"Zolvarin's program files are missing. Run its Setup again: your library is kept.");
}

// ---------------------------------------------------------------- list-processes

static void writeString(FILE *file, const char *name, Text text) {
  fprintf(file, ",\"%s\":\"", name);
  for (; *text; text++) {
    if (*text >= L' ' && *text <= L'~' && *text != L'"' && *text != L'\\') fputc(*text, file);
    else fprintf(file, "\\u%04x", *text);
  }
  fputc('"', file);
}

static Text imagePathOf(DWORD pid) {
  static wchar_t path[LONGEST_PATH];
  DWORD length = LONGEST_PATH;
  HANDLE process = OpenProcess(PROCESS_QUERY_LIMITED_INFORMATION, FALSE, pid);
  if (!process) return L"";
  bool isKnown = QueryFullProcessImageNameW(process, 0, path, &length);
  CloseHandle(process);
  return isKnown ? path : L"";
}

// Where the system answers this, nobody has to read another program's memory, which anti-cheat services resent.
static Text askCommandLine(HANDLE process) {
  enum { ProcessCommandLine = 60 };
  static struct {
    UNICODE_STRING line;
    wchar_t letters[LONGEST_PATH];
  } answer;
  answer.line.Length = 0;
  if (NtQueryInformationProcess(process, (PROCESSINFOCLASS)ProcessCommandLine, &answer, sizeof answer, NULL)) return NULL;
  size_t length = answer.line.Length / sizeof(wchar_t);
  return length ? wmemcpy(newText(length), answer.line.Buffer, length) : NULL;
}

static Text readCommandLine(HANDLE process) {
  PROCESS_BASIC_INFORMATION basics;
  PEB block;
  RTL_USER_PROCESS_PARAMETERS parameters;
  if (NtQueryInformationProcess(process, ProcessBasicInformation, &basics, sizeof basics, NULL) ||
      !ReadProcessMemory(process, basics.PebBaseAddress, &block, sizeof block, NULL) ||
      !ReadProcessMemory(process, block.ProcessParameters, &parameters, sizeof parameters, NULL)) {
    return NULL;
  }
  UNICODE_STRING line = parameters.CommandLine;
  wchar_t *text = newText(line.Length / sizeof(wchar_t) + 1);
  return ReadProcessMemory(process, line.Buffer, text, line.Length, NULL) ? text : NULL;
}

static Text commandLineOf(DWORD pid) {
  static int isAskable = -1;
  if (isAskable < 0) isAskable = askCommandLine(GetCurrentProcess()) != NULL;
  HANDLE process = OpenProcess(PROCESS_QUERY_LIMITED_INFORMATION | (isAskable ? 0 : PROCESS_VM_READ), FALSE, pid);
  if (!process) return L"";
  Text line = isAskable ? askCommandLine(process) : readCommandLine(process);
  CloseHandle(process);
  return line ? line : L"";
}

// Leaves itself out: it has ended when the list is read, and its number may be another program's by then.
static bool listProcesses(Text output) {
  HANDLE snapshot = CreateToolhelp32Snapshot(TH32CS_SNAPPROCESS, 0);
  PROCESSENTRY32W entry = {.dwSize = sizeof entry};
  if (snapshot == INVALID_HANDLE_VALUE || !Process32FirstW(snapshot, &entry)) return false;
  FILE *file = _wfopen(output, L"wb");
  if (!file) return false;

  const char *separator = "";
  fputs("{\"ok\":true,\"processes\":[", file);
  do {
    DWORD pid = entry.th32ProcessID;
    if (!pid || pid == GetCurrentProcessId()) continue;
    fprintf(file, "%s\n{\"pid\":%lu,\"ppid\":%lu", separator, pid, entry.th32ParentProcessID);
    writeString(file, "exePath", imagePathOf(pid));
    writeString(file, "name", entry.szExeFile);
    writeString(file, "args", commandLineOf(pid));
    fputc('}', file);
    separator = ",";
  } while (Process32NextW(snapshot, &entry));
  fputs("]}", file);
  bool isWritten = !ferror(file);
  return !fclose(file) && isWritten;
}

// ---------------------------------------------------------------- stamp-shortcut

static bool stampShortcut(Text path, wchar_t *identity) {
  IPersistFile *file;
  IPropertyStore *properties;
  PROPVARIANT value = {.vt = VT_LPWSTR, .pwszVal = identity};
  return SUCCEEDED(CoInitializeEx(NULL, COINIT_APARTMENTTHREADED)) &&
         SUCCEEDED(CoCreateInstance(&CLSID_ShellLink, NULL, CLSCTX_INPROC_SERVER, &IID_IPersistFile, (void **)&file)) &&
         SUCCEEDED(IPersistFile_Load(file, path, STGM_READWRITE)) &&
         SUCCEEDED(IPersistFile_QueryInterface(file, &IID_IPropertyStore, (void **)&properties)) &&
         SUCCEEDED(IPropertyStore_SetValue(properties, &PKEY_AppUserModel_ID, &value)) &&
         SUCCEEDED(IPropertyStore_Commit(properties)) && SUCCEEDED(IPersistFile_Save(file, path, TRUE));
}

// ---------------------------------------------------------------- cleanup

// One spelling for each place: no `..`, no short names, no separator at the end. NULL unless it is absolute.
static Text fullPath(Text path) {
  if (!path || !*path) return NULL;
  bool hasDrive = path[1] == L':' && (path[2] == L'\\' || path[2] == L'/');
  if (!hasDrive && wcsncmp(path, L"\\\\", 2)) return NULL;
  wchar_t *full = newText(LONGEST_PATH), *spelled = newText(LONGEST_PATH);
  DWORD length = GetFullPathNameW(path, LONGEST_PATH, full, NULL);
  if (!length || length >= LONGEST_PATH) return NULL;
  if (GetLongPathNameW(full, spelled, LONGEST_PATH)) full = spelled;
  for (size_t end = wcslen(full); end && full[end - 1] == L'\\';) full[--end] = 0;
  return full;
}

static bool isBelow(Text path, Text folder) {
  size_t length = wcslen(folder);
  return wcslen(path) > length && path[length] == L'\\' &&
         CompareStringOrdinal(path, length, folder, length, TRUE) == CSTR_EQUAL;
}

static bool overlaps(Text path, Text folder) {
  return folder && (!compareNames(path, folder) || isBelow(path, folder) || isBelow(folder, path));
}

// Behind a link, a path only looks as if it lay inside the root.
static bool passesLink(Text path, Text root) {
  for (Text folder = parentOf(path); isBelow(folder, root); folder = parentOf(folder)) {
    DWORD attributes = GetFileAttributesW(folder);
    if (attributes != INVALID_FILE_ATTRIBUTES && attributes & FILE_ATTRIBUTE_REPARSE_POINT) return true;
  }
  return false;
}

// Links are removed, never followed. True when nothing is left.
static bool removeTree(Text path) {
  DWORD attributes = GetFileAttributesW(path);
  if (attributes == INVALID_FILE_ATTRIBUTES) return true;
  bool isLink = attributes & FILE_ATTRIBUTE_REPARSE_POINT;
  if (attributes & FILE_ATTRIBUTE_READONLY && !isLink) SetFileAttributesW(path, FILE_ATTRIBUTE_NORMAL);
  if (!(attributes & FILE_ATTRIBUTE_DIRECTORY)) return DeleteFileW(path);

  WIN32_FIND_DATAW entry;
  HANDLE listing = isLink ? INVALID_HANDLE_VALUE : FindFirstFileW(join(path, L"*"), &entry);
  if (listing != INVALID_HANDLE_VALUE) {
    do {
      if (!isDots(entry.cFileName)) removeTree(join(path, entry.cFileName));
    } while (FindNextFileW(listing, &entry));
    FindClose(listing);
  }
  return RemoveDirectoryW(path);
}

// A listed version may have been installed again since: the current and the previous one always stay.
// So does the manifest while anything is held, for the hub's next pass.
static bool cleanUp(Text manifestPath) {
  Text manifest = readObject(manifestPath), paths = member(manifest, L"paths");
  Text root = fullPath(stringAt(member(manifest, L"root")));
  if (!root || !paths || *paths != L'[') return false;
  Text current = fullPath(currentFolder(root)), previous = fullPath(pointedFolder(root, L"previousDir"));

  bool isClean = true;
  for (Text at = skipBlanks(paths + 1); *at != L']'; at = nextAfter(at)) {
    Text path = fullPath(stringAt(at));
    if (!path || !isBelow(path, root) || passesLink(path, root)) continue;
    if (!overlaps(path, current) && !overlaps(path, previous)) isClean &= removeTree(path);
  }
  if (isClean) DeleteFileW(manifestPath);
  return isClean;
}

// ----------------------------------------------------------------

static bool run(int count, wchar_t **words) {
  Text verb = count > 1 ? words[1] : L"";
  if (!wcscmp(verb, L"list-processes")) return count == 3 && listProcesses(words[2]);
  if (!wcscmp(verb, L"stamp-shortcut")) return count == 4 && stampShortcut(words[2], words[3]);
  if (!wcscmp(verb, L"cleanup")) return count == 3 && cleanUp(words[2]);
  return startCurrentVersion();
}

int wmain(int count, wchar_t **words) { return run(count, words) ? 0 : 1; }
