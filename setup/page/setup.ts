// The Setup page. It opens on the install face and moves to the face that this launch asks for.
import type { InstallOptions } from '../../bridge/setup.ts';
import { buildFlakeField } from './flakes.ts';
import { answerOf, byId, setupApi, show } from './page.ts';
import { type Run, runInstall, wireProgressFace } from './progress.ts';
import { wireUninstallFace } from './uninstall.ts';

const FACES = ['install', 'progress', 'uninstall'] as const;
const folder = byId<HTMLInputElement>('folder');

/**
 * Hides the other faces in the same pass, so exactly one is visible. Each name needs an element
 * with the id "face-" plus that name.
 */
function showFace(shown: (typeof FACES)[number]) {
  for (const face of FACES) show(byId(`face-${face}`), face === shown);
}

function start(run: Run, options: InstallOptions) {
  showFace('progress');
  void runInstall(run, options);
}

/**
 * Without a chosen path, as after a failed request, the field keeps its value.
 */
async function browse() {
  const answer = await answerOf(setupApi.chooseInstallDir?.(folder.value));
  if (answer?.ok && answer.path) folder.value = answer.path;
}

function wireInstallFace() {
  const optionsButton = byId('btn-options');
  optionsButton.addEventListener('click', () => {
    // toggle() returns true when it has added the class, which means the options are now hidden.
    // Opening them removes it, returns false and sets ariaExpanded to "true".
    optionsButton.ariaExpanded = String(!byId('options').classList.toggle('hidden'));
  });
  byId('btn-browse').addEventListener('click', () => void browse());
  // The fields are read at the click, so they hold what showInfo() filled in and what the user
  // changed since.
  byId('btn-install').addEventListener('click', () =>
    start('install', {
      installDir: folder.value,
      desktop: byId<HTMLInputElement>('desktop-shortcut').checked,
      startMenu: byId<HTMLInputElement>('start-menu-entry').checked,
    }),
  );
}

/**
 * Without an answer the page stays on the install face with its own texts and an empty version.
 */
async function showInfo() {
  const info = await answerOf(setupApi.getInfo?.());
  if (!info) return;
  const { mode, version = '', installDir = '', alreadyInstalled } = info;
  byId('version').textContent = `Version ${version}`;
  folder.value = installDir;
  if (alreadyInstalled) {
    const lead = byId('install-lead');
    lead.classList.add('long');
    lead.textContent =
      'Zolvarin is already installed here. Installing again repairs or upgrades it in place. Your library and settings stay untouched.';
    // Only the label changes: the click still starts the "install" run, with that run's titles and
    // launch button.
    byId('btn-install').textContent = 'Update';
    // In another folder, the install that is here would be left behind.
    folder.disabled = true;
    // Disabling the field is not enough, because browse() sets its value from code, which a
    // disabled input accepts.
    byId<HTMLButtonElement>('btn-browse').disabled = true;
  }
  if (mode === 'uninstall') showFace('uninstall');
  // An update starts without a click and takes the folder from the host. Any other mode leaves the
  // install face open.
  if (mode === 'update') start('update', { installDir });
}

// The faces are wired before showInfo() runs, since its answer may start an update at once and
// progress then needs its listener.
wireProgressFace();
wireInstallFace();
wireUninstallFace();
for (const id of ['btn-close', 'btn-cancel'])
  byId(id).addEventListener('click', () => void answerOf(setupApi.close?.()));
buildFlakeField(byId('flakes'));
void showInfo();
