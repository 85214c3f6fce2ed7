// The Steam account card, in Settings and in the first-run wizard: who is signed in, and the way in or out.
import { askHost } from '../../core/desktop.ts';
import { on } from '../../core/events.ts';
import { byId } from '../../core/ui/dom.ts';
import { onPress } from '../../core/ui/press.ts';
import { toast } from '../../core/ui/toast.ts';
import { intake } from '../../intake/api.ts';
import { paintFace } from '../face.ts';
import { openSteamLogin } from './sign-in.ts';
import { hasSteamSessionApi, NEEDS_DESKTOP, refreshSteamStatus, steamStatusCache } from './status.ts';
import { diagnosticsText, profileLines, signedOutNote } from './texts.ts';

/** What the ids of each copy in the page begin with. */
const copies = () => ['', 'wiz2-'].filter(prefix => document.getElementById(`${prefix}btn-steam-session`));

function paintSteamAccountCard(idPrefix: string) {
  // Both copies share their ids but for the prefix: 'wiz2-' gives 'wiz2-btn-steam-session', and
  // the empty prefix gives the id itself.
  const part = (id: string) => byId(idPrefix + id);
  const status = steamStatusCache;
  // A status not yet known and a signed-out one both give null here and look alike in the row and
  // button. The note and the diagnostics below get the status itself.
  const account = status?.loggedIn ? status : null;
  const [name, sub] = account ? profileLines(account) : ['', ''];
  part('steam-profile-row').classList.toggle('hidden', !account);
  paintFace(part('steam-account-avatar'), account?.avatarUrl ?? '', account?.cachedAvatarDataUrl ?? '');
  part('steam-account-name').textContent = name;
  part('steam-account-sub').textContent = sub;
  part('steam-account-sub').classList.toggle('hidden', !sub);
  part('btn-steam-session').textContent = account ? 'Log out' : 'Log in to Steam';
  part('steam-session-status').textContent = signedOutNote(status);
  intake.ask.setDiagStatus(part('steam-session-diagnostics'), diagnosticsText(status));
}

/**
 * Paints from steamStatusCache and asks the host nothing, so it can run on any event.
 */
function syncSteamTab() {
  for (const idPrefix of copies()) paintSteamAccountCard(idPrefix);
}

async function onSteamSessionButton() {
  if (!hasSteamSessionApi()) return toast(NEEDS_DESKTOP);
  // The cached status decides what the press means, as it decided the button's label.
  if (!steamStatusCache?.loggedIn) return openSteamLogin();
  const answer = await askHost('steamLogout');
  // Any answer, even a failed logout, leads to a fresh status before the toast; without an answer
  // the old one stays.
  if (answer) await refreshSteamStatus();
  toast(answer?.ok ? 'Logged out of Steam.' : 'Could not log out of Steam.');
}

export function startAccountCard() {
  // The copies are looked up once here, so both must be in the page by now to get their press
  // handler.
  for (const idPrefix of copies()) onPress(byId(`${idPrefix}btn-steam-session`), onSteamSessionButton);
  on('steamStatusChanged', syncSteamTab);
  on('diagnosticsToggled', syncSteamTab);
  on('settingsTabShown', tab => tab === 'steam' && refreshSteamStatus());
}
