// One import card as its scans and imports report to it. Each card stands twice: in Settings and in the wizard.
import { clamp } from '../../../common/clamp.ts';
import { byId } from '../../core/ui/dom.ts';
import { writeStatus } from './status.ts';

/** A finished bar stays for a moment, so that it is seen to have finished. */
const PROGRESS_STAYS_MS = 1200;

export interface ImportScope {
  statusEl: HTMLElement;
  resultsEl: HTMLElement;
  scanBtn: HTMLButtonElement;
  addBtn: HTMLButtonElement;
  // Launcher Import has none of these.
  manualBtn: HTMLElement | null;
  progressWrap: HTMLElement | null;
  progressBar: HTMLElement | null;
  progressEl: HTMLElement | null;
}

type ImportCard = 'import' | 'app-import' | 'launcher-import';

/** Without a prefix, the card in Settings. */
export const importScope = (card: ImportCard, idPrefix = ''): ImportScope => ({
  statusEl: byId(`${idPrefix}${card}-status`),
  resultsEl: byId(`${idPrefix}${card}-results`),
  scanBtn: byId(`${idPrefix}btn-${card}-scan`),
  addBtn: byId(`${idPrefix}btn-${card}-add`),
  manualBtn: document.getElementById(`${idPrefix}btn-${card}-add-manual`),
  progressWrap: document.getElementById(`${idPrefix}${card}-progress-wrap`),
  progressBar: document.getElementById(`${idPrefix}${card}-progress-bar`),
  progressEl: document.getElementById(`${idPrefix}${card}-progress`),
});

export const updateImportStatus = (text: string, scope: ImportScope) => writeStatus(scope.statusEl, text);

export function setImportProgress(percent: number, { progressBar, progressEl }: ImportScope) {
  const shown = clamp(percent || 0, 0, 100);
  if (progressBar) progressBar.style.width = `${shown}%`;
  progressEl?.setAttribute('aria-valuenow', String(Math.round(shown)));
}

/** A card is at work while its Scan button is disabled. */
export const isAtWork = (scope: ImportScope) => scope.scanBtn.disabled;

/** Disables the card's buttons and shows its bar; the function it answers ends the work. */
export function beginWork(scope: ImportScope, status: string, percent = 10): () => void {
  const { scanBtn, addBtn, progressWrap } = scope;
  const hadFocus = document.activeElement === scanBtn || document.activeElement === addBtn;
  scanBtn.disabled = true;
  addBtn.disabled = true;
  progressWrap?.classList.remove('hidden');
  setImportProgress(percent, scope);
  updateImportStatus(status, scope);

  return () => {
    scanBtn.disabled = false;
    // A disabled button loses the keyboard, which would have to start again at the top of the window.
    const isFocusLost = document.activeElement === document.body || document.activeElement?.matches(':disabled');
    if (hadFocus && isFocusLost) scanBtn.focus({ preventScroll: true });
    setTimeout(() => {
      if (isAtWork(scope)) return;
      progressWrap?.classList.add('hidden');
      setImportProgress(0, scope);
    }, PROGRESS_STAYS_MS);
  };
}
