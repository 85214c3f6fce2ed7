// The Requests tab: who wants to be the user's friend, and the answer.
import { askHost, desktop } from '../../core/desktop.ts';
import { settings } from '../../core/stores/settings.ts';
import { byId, el } from '../../core/ui/dom.ts';
import { toast } from '../../core/ui/toast.ts';
import { paintFace } from '../face.ts';

interface FriendRequest {
  steamid: string;
  name: string;
  avatar: string;
}

/**
 * The requests now on screen. An answered one is filtered out of here, so the list need not be
 * loaded again.
 */
let requestsCache: FriendRequest[] = [];

function say(text: string) {
  byId('requests-status').textContent = text;
}

function setRequestsBadge(count: number) {
  byId('requests-badge').textContent = count > 0 ? String(count) : '';
  byId('requests-badge').classList.toggle('hidden', count === 0);
}

/**
 * A request without a name shows its Steam ID instead.
 */
function requestRow(request: FriendRequest) {
  const face = el('span', { className: 'f-face' });
  paintFace(face, request.avatar);
  return el(
    'div',
    { className: 'request-row' },
    face,
    el('span', { className: 'f-text' }, el('b', {}, request.name || request.steamid)),
    el('button', { className: 'pill glass', onclick: () => answerRequest(request, 'accept') }, 'Accept'),
    el('button', { className: 'pill glass', onclick: () => answerRequest(request, 'decline') }, 'Decline'),
  );
}

/**
 * Cache, badge and rows change together here, so they cannot disagree.
 */
function keepRequests(requests: FriendRequest[]) {
  requestsCache = requests;
  setRequestsBadge(requests.length);
  const list = byId('requests-list');
  // Asked before the rows are replaced: once the focused button is removed, the document no longer
  // reports it as active.
  const hadFocus = list.contains(document.activeElement);
  list.replaceChildren(...requests.map(requestRow));
  // Not on the next request, which a second press would answer unread.
  if (hadFocus) byId('ftab-requests').focus();
}

function renderRequests(requests: FriendRequest[]) {
  keepRequests(requests);
  say(requests.length > 0 ? '' : 'No friend requests waiting.');
}

/**
 * Unlike an answer with no requests, this leaves the status empty: that nobody is waiting is not
 * known here.
 */
export function forgetRequests() {
  keepRequests([]);
  say('');
}

/** A quiet load says nothing of its progress or its failure. The requests on screen stay until an answer replaces them. */
export async function loadRequests(quiet: boolean) {
  // Gives back undefined in both cases, so the early exits below can return it directly.
  const tell = (text: string) => void (quiet || say(text));
  if (!desktop?.steamFriendRequests) return tell('Friend requests need the desktop app.');
  tell('Loading requests…');
  const answer = await askHost('steamFriendRequests', { key: settings.steamKey });
  // No answer at all gets a general sentence; a refusal further down brings its own where it has
  // one.
  if (!answer) return tell('Friend requests could not be loaded. Check the connection and try again.');
  if (answer.ok) return renderRequests(answer.requests ?? []);
  tell(answer.error || 'Friend requests are not available right now.');
}

/**
 * The user pressed a button, so failures are told here even if the list was loaded quietly. The
 * row goes only after a confirmed answer, so a failed one can be pressed again.
 */
async function answerRequest({ steamid }: FriendRequest, action: 'accept' | 'decline') {
  if (!desktop?.steamFriendRequestAction) return say('Answering requests needs the desktop app.');
  const answer = await askHost('steamFriendRequestAction', { steamid, action });
  if (!answer) return say('Could not reach Steam. The request may still be waiting.');
  if (!answer.ok) return say(answer.error || 'Steam did not confirm that. The request may still be waiting.');
  // The cache is read after the wait. A list that was loaded meanwhile, or another request
  // answered meanwhile, is therefore respected.
  renderRequests(requestsCache.filter(request => request.steamid !== steamid));
  toast(action === 'accept' ? 'Friend request accepted.' : 'Friend request declined.');
}
