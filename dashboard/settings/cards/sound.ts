// The Sound card, and the two sound buttons of the top bar.

import { syncFocusAudio } from '../../core/shell/focus.ts';
import { ensureAudio, sndFocus, UI_SOUND_LIST } from '../../core/sound/sounds.ts';
import { saveSettings, settings } from '../../core/stores/settings.ts';
import { ddAttach, ddSetValue } from '../../core/ui/dropdowns.ts';
import { toast } from '../../core/ui/toast.ts';
import { home } from '../../home/api.ts';
import { players } from '../../players/api.ts';
import { onClick, onSlide, showSlider, syncSwitches } from './controls.ts';

const picker = () => document.getElementById('set-uisound') as HTMLSelectElement | null;

export function syncSoundUI() {
  // A saved voice that is not in the list counts as the first one here.
  const isKnown = UI_SOUND_LIST.some(voice => voice.id === settings.uiSound);
  ddSetValue(picker(), isKnown ? settings.uiSound : 'droplet');
  showSlider('set-uivolume', Math.round(100 * settings.uiVolume), '%');
  showSlider('set-musicvolume', Math.round(100 * settings.musicVolume), '%');

  const sound = document.getElementById('btn-sound');
  sound?.classList.toggle('muted', !settings.uiSounds);
  sound?.setAttribute('aria-pressed', String(settings.uiSounds));
  syncMusicMuteBtn();
}

export function syncMusicMuteBtn() {
  const button = document.getElementById('btn-music-mute');
  if (!button) return;
  const { musicMuted } = settings;
  button.classList.toggle('muted', musicMuted);
  button.setAttribute('aria-pressed', String(musicMuted));
  button.setAttribute('aria-label', musicMuted ? 'Unmute game music' : 'Mute game music');
  button.title = musicMuted ? 'Game music muted. Click to unmute' : 'Game music on/off';
}

function flip(field: 'hoverMusic' | 'uiSounds' | 'focusOnlyAudio' | 'musicMuted'): boolean {
  settings[field] = !settings[field];
  saveSettings();
  syncSwitches();
  syncSoundUI();
  return settings[field];
}

function toggleHoverMusic() {
  const isOn = flip('hoverMusic');
  if (!isOn) players.ask.stopMusic();
  toast(isOn ? 'Hover music on.' : 'Hover music off.');
  const game = home.ask.hubGame();
  if (isOn && game) players.ask.scheduleMusic(game);
  sndFocus();
}

function toggleUiSounds() {
  const isOn = flip('uiSounds');
  if (isOn) {
    ensureAudio();
    sndFocus();
  }
  toast(isOn ? 'UI sounds on.' : 'UI sounds off.');
}

function toggleFocusOnlyAudio() {
  const isOn = flip('focusOnlyAudio');
  syncFocusAudio();
  toast(
    isOn
      ? "Focus only audio on. The hub mutes when it isn't focused."
      : 'Focus only audio off. Audio plays regardless of focus.',
  );
  sndFocus();
}

function toggleMusicMute() {
  const isMuted = flip('musicMuted');
  players.ask.applyVolumes();
  toast(isMuted ? 'Game music muted.' : 'Game music on.');
}

function setVolume(field: 'uiVolume' | 'musicVolume', percent: number) {
  settings[field] = percent / 100;
  saveSettings();
  syncSoundUI();
}

export function startSoundCard() {
  onClick('set-hovermusic-toggle', toggleHoverMusic);
  onClick('set-uisounds-toggle', toggleUiSounds);
  onClick('set-focusaudio-toggle', toggleFocusOnlyAudio);
  onClick('btn-sound', toggleUiSounds);
  onClick('btn-music-mute', toggleMusicMute);

  onSlide('set-uivolume', percent => setVolume('uiVolume', percent));
  document.getElementById('set-uivolume')?.addEventListener('change', sndFocus);
  onSlide('set-musicvolume', percent => {
    setVolume('musicVolume', percent);
    players.ask.applyVolumes();
  });

  const voices = picker();
  voices?.replaceChildren(...UI_SOUND_LIST.map(({ id, name }) => new Option(name, id)));
  ddAttach(voices);
  voices?.addEventListener('change', () => {
    settings.uiSound = voices.value;
    saveSettings();
    sndFocus();
  });
}
