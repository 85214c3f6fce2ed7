// The editor's game details: launcher, program, launch link, hours and wiki. Once they are saved,
// Home, the detail window and the Library follow the store by themselves.
import { unquotedPath } from '../../../common/paths.ts';
import { askHost, desktop } from '../../core/desktop.ts';
import type { LibraryGame } from '../../core/stores/model.ts';
import { ov, setOv } from '../../core/stores/overrides.ts';
import { notStored } from '../../core/stores/storage.ts';
import { effExe, effHours, effLaunchUrl, effPlatform, hoursNumber } from '../../core/stores/values.ts';
import { byId } from '../../core/ui/dom.ts';
import { ddSetValue } from '../../core/ui/dropdowns.ts';
import { home } from '../../home/api.ts';
import { editor, input, onClick, say } from './form.ts';
import { typedHours, typedWebAddress } from './typed.ts';

const launcher = () => byId<HTMLSelectElement>('ed-platform');
const note = (text: string) => say('ed-details-note', text);

async function updateWikiAutoHint(game: LibraryGame) {
  const hint = (text: string) => say('ed-wiki-auto', text);
  let found: string | null | undefined;
  if (!ov(game).wikiUrl) {
    hint("Looking up this game's wiki…");
    found = await home.ask.resolveWiki(game);
    if (editor.game !== game) return;
  }
  // A link may have been saved during the look-up.
  if (ov(game).wikiUrl) hint('Your link above is what the Wiki button opens.');
  else if (found === null) hint('The wikis could not be reached just now. Paste a link above, or try again later.');
  else if (found) hint(`Auto wiki: ${found} (paste a different link above to override it)`);
  else hint('No wiki found for this game yet. Paste one above and the Wiki button will use it.');
}

export function fillDetails(game: LibraryGame) {
  ddSetValue(launcher(), effPlatform(game));
  input('ed-exe').value = effExe(game);
  input('ed-launchurl').value = effLaunchUrl(game);
  input('ed-hours').value = effHours(game).replace(' hrs', '').trim();
  input('ed-wiki').value = ov(game).wikiUrl ?? '';
  note('');
  void updateWikiAutoHint(game);
}

function saveDetails(game: LibraryGame) {
  const hours = typedHours(input('ed-hours').value);
  if (hours === undefined) return note('Hours must be a number (e.g. 123.5), or leave it blank.');
  const wikiUrl = typedWebAddress(input('ed-wiki').value);
  if (wikiUrl === undefined) return note('The wiki link must be a web address (https://…), or leave it blank.');
  /** The game's own value is no choice: it changes as one plays, or as a later scan finds the game elsewhere. */
  const choice = (value: string, own = '') => (value === own ? null : value || null);
  const isOwnHours = hours && game.hours && hoursNumber(hours) === hoursNumber(game.hours);
  const isStored = setOv(game, {
    platform: choice(launcher().value, game.platform || 'steam'),
    exePath: choice(unquotedPath(input('ed-exe').value), game.exe),
    launchUrl: choice(input('ed-launchurl').value.trim(), game.launchUrl),
    wikiUrl,
    hours: isOwnHours ? null : hours,
  });
  if (!isStored) return note(notStored());
  input('ed-wiki').value = wikiUrl ?? '';
  note('Saved. The hub, detail window and Library now use these details.');
  void updateWikiAutoHint(game);
}

function resetDetails(game: LibraryGame) {
  setOv(game, { platform: null, exePath: null, launchUrl: null, wikiUrl: null, hours: null });
  fillDetails(game);
  note("Details reset to the game's defaults.");
}

async function browse(game: LibraryGame) {
  if (!desktop?.pickExe) return note("The file picker isn't available here. Type or paste the path instead.");
  const answer = await askHost('pickExe');
  if (editor.game !== game) return;
  if (!answer) return note('Could not open the file picker.');
  if (!answer.ok) return note(`Could not open the file picker (${answer.error || 'error'}).`);
  if (!answer.path) return;
  input('ed-exe').value = answer.path;
  note('Executable picked. Click Save details to apply it.');
}

export function startDetails() {
  onClick('#ed-details-save', saveDetails);
  onClick('#ed-details-reset', resetDetails);
  onClick('#ed-exe-browse', browse);
}
