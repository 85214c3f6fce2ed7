// The page after an uninstall: what was verified as removed, and what remained. Closing it ends the helper.
import { buildFlakeField } from './flakes.ts';
import { answerOf, byId, setupApi, show, showLine } from './page.ts';
import { uninstallWords } from './words.ts';

/**
 * An answer is neither awaited nor shown, so a failed request leaves the page as it is.
 */
const finish = () => void answerOf(setupApi.finishUninstall?.());

/**
 * The label is set as text, so markup characters in it are shown and not parsed.
 */
const listItem = (textContent: string) => Object.assign(document.createElement('li'), { textContent });

/**
 * Without a report the page keeps the words it was loaded with and claims nothing about the
 * removal.
 */
async function showReport() {
  const report = await answerOf(setupApi.getUninstallResult?.());
  if (!report) return;
  const { heading, dataLine } = uninstallWords(report);
  byId('title').textContent = heading;
  byId('data-line').textContent = dataLine;
  showLine(byId('error'), report.error);
  // Replaces the whole list, so a repeated call would not double the entries. The block around it
  // is shown only when something stayed.
  byId('stragglers').replaceChildren(...report.stragglerLabels.map(listItem));
  show(byId('left'), report.stragglerLabels.length > 0);
}

for (const id of ['btn-close', 'btn-finish']) byId(id).addEventListener('click', finish);
buildFlakeField(byId('flakes'));
void showReport();
