// Status lines whose diagnostic texts are on screen only while the Diagnostics switch is on.
import { settings } from '../../core/stores/settings.ts';

/** A line keeps its last diagnostic text, so that the switch can bring it back. */
type StatusLine = HTMLElement & { _diagText?: string; _showingDiag?: boolean };

/** The lines in Settings; the wizard's change only with their next text. */
const SWITCHED_LINES = ['import-status', 'app-import-status', 'steam-session-diagnostics'];

export const diagnosticsOn = () => settings.diagnostics;

export function setDiagStatus(line: StatusLine, text: string) {
  line._diagText = text;
  line._showingDiag = true;
  line.textContent = diagnosticsOn() ? text : '';
}

export function writeStatus(line: StatusLine, text: string) {
  if (text.includes('Diagnostics:')) return setDiagStatus(line, text);
  line._showingDiag = false;
  line.textContent = text;
}

export function applyDiagnosticsVisibility() {
  for (const id of SWITCHED_LINES) {
    const line: StatusLine | null = document.getElementById(id);
    if (line?._showingDiag) setDiagStatus(line, line._diagText ?? '');
  }
}
