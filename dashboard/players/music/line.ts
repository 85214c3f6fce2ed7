// The now-playing line and the note under it, on Home and in the detail window.
import { byId, setText } from '../../core/ui/dom.ts';
import { library } from '../../library/api.ts';
import type { MusicKind, NowPlaying } from './turn.ts';

const BADGES: Record<MusicKind, string> = {
  full: 'Full song',
  fullauto: 'Full song (automatic)',
  preview: '30s preview',
};

/** What the ids begin with in the two places. */
const [ON_HOME, IN_DETAIL] = ['', 'dt-'];

function setOrHide(id: string, text: string) {
  setText(id, text);
  byId(id).classList.toggle('hidden', !text);
}

export const nowPlaying: NowPlaying = {
  renderMusicLine(game, track, kind) {
    const withoutTrack = track === null ? 'No theme found for this game' : 'Finding theme…';
    for (const place of library.ask.detailGame()?.key === game.key ? [ON_HOME, IN_DETAIL] : [ON_HOME]) {
      byId(`${place}music-line`).classList.remove('hidden');
      setText(`${place}music-track`, track ? (track.trackName ?? '') : withoutTrack);
      setText(`${place}music-artist`, track?.artistName ?? '');
      setOrHide(`${place}music-kind`, kind ? BADGES[kind] : '');
    }
  },
  setMusicNote(text) {
    for (const place of [ON_HOME, IN_DETAIL]) setOrHide(`${place}music-note`, text);
  },
};
