// The top bar's Launchers menu: one pill for each launcher, dimmed when it is not installed.
import type { LauncherRecord } from '../../../../bridge/games.ts';
import { messageOf } from '../../../../common/words.ts';
import { askHost, desktop } from '../../../core/desktop.ts';
import { createBarMenu } from '../../../core/ui/bar-menu.ts';
import { byId, el } from '../../../core/ui/dom.ts';
import { toast } from '../../../core/ui/toast.ts';
import { shop } from '../../../shop/api.ts';

/** The list that the pills were drawn from, as JSON. */
let launcherCache = '';

export const launcherMenu = createBarMenu({
  menuId: 'launcher-menu',
  buttonId: 'btn-launchers',
  columns: 6,
  onOpen() {
    shop.ask.closeShopMenu();
    void detectForMenu();
  },
});

function launcherRgba(brand: string, alpha: number): string {
  const digits = brand.replace('#', '');
  const read = Number.parseInt(digits.length === 3 ? digits.replace(/./g, '$&$&') : digits, 16);
  const colour = Number.isNaN(read) ? 0x888888 : read;
  return `rgba(${(colour >> 16) & 255},${(colour >> 8) & 255},${colour & 255},${alpha})`;
}

async function launchLauncher({ id, exe = '', name }: LauncherRecord) {
  if (!desktop?.launchLauncher) return toast('Launching needs the desktop app.');
  const answer = await desktop.launchLauncher({ id, exe }).catch(error => ({ ok: false, error: messageOf(error) }));
  if (!answer?.ok) toast(answer?.error ? `Could not open ${name}: ${answer.error}` : `Could not open ${name}.`);
}

function pillOf(launcher: LauncherRecord) {
  const { name, label, logo, brand = '', installed } = launcher;
  const onclick = () => {
    if (!installed) return toast(`${name} is not installed on this PC.`);
    launcherMenu.close();
    return launchLauncher(launcher);
  };
  const pill = el(
    'button',
    {
      className: installed ? 'shop-item' : 'shop-item not-installed',
      role: 'menuitem',
      title: installed ? `Open ${name}` : `${name} is not installed`,
      onclick,
    },
    el('img', { src: `logos/${logo || 'shop-steam.svg'}`, alt: '' }),
    label || name.toUpperCase(),
  );
  pill.style.setProperty('--brand-soft', launcherRgba(brand, 0.22));
  pill.style.setProperty('--brand-glow', launcherRgba(brand, 0.55));
  return pill;
}

/** The answer comes while the menu is in use: pills that have not changed stay, and the keyboard keeps its place. */
export function renderLauncherMenu(launchers: LauncherRecord[]) {
  const list = JSON.stringify(launchers);
  if (list === launcherCache) return;
  launcherCache = list;
  const menu = byId('launcher-menu');
  const focusedAt = [...menu.children].findIndex(pill => pill.contains(document.activeElement));
  const pills = launchers.map(pillOf);
  menu.replaceChildren(...pills);
  pills[focusedAt]?.focus();
}

async function detectForMenu() {
  const answer = await askHost('detectLaunchers', {});
  if (answer?.ok && Array.isArray(answer.launchers)) renderLauncherMenu(answer.launchers);
}

export function startLauncherMenu() {
  launcherMenu.start();
  void detectForMenu();
}
