// The two outputs of the music, preview decks and song player, under one chain of volume, mute and ducking.
import { musicVol, ytVol } from '../../core/sound/volume.ts';
import { settings } from '../../core/stores/settings.ts';
import { createDecks, type DeckAudio } from './decks.ts';
import { makeFader } from './fader.ts';
import { createSongPlayer, type SongPlayerParts } from './song-player.ts';

/** Previews are mastered far louder than the video site plays its songs. */
const MUSIC_BASE = 0.15;
const DUCKING_MS = 1200;

export interface OutputParts extends SongPlayerParts {
  createAudio(): DeckAudio;
}

export function createOutputs(parts: OutputParts) {
  let duckLevel = 1;
  let isDucking = false;

  const gain = () => (settings.musicMuted ? 0 : musicVol() * duckLevel);
  const decks = createDecks({ ...parts, musicTargetVol: () => MUSIC_BASE * gain() });
  const songPlayer = createSongPlayer(parts, () => ytVol(gain()));

  function render() {
    decks.render();
    songPlayer.render();
  }

  function duckTo(level: number) {
    duckLevel = level;
    render();
  }

  const duckFader = makeFader(parts.clock, duckTo, duckLevel);

  /** The music fades out under an audible trailer and plays on in silence. */
  function setDucking(isOn: boolean) {
    if (isOn !== isDucking) duckFader.toLevel(isOn ? 0 : 1, DUCKING_MS);
    isDucking = isOn;
  }

  function applyMusicVolume() {
    render();
    songPlayer.applyMute();
  }

  return { decks, songPlayer, setDucking, applyMusicVolume };
}
