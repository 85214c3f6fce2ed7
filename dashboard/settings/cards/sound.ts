// The Sound card, and the two sound buttons of the top bar.

import { ensureAudio, sndFocus, UI_SOUND_LIST } from '../../core/sound/sounds.ts';
import { saveSettings, settings } from '../../core/stores/settings.ts';
import { byId } from '../../core/ui/dom.ts';
import { type DropdownRecord, ddAttach, ddClose, ddSetValue } from '../../core/ui/dropdowns.ts';
import { flipSetting } from '../../core/ui/setting-switch.ts';
import { toast } from '../../core/ui/toast.ts';
import { home } from '../../home/api.ts';
import { players } from '../../players/api.ts';
import { onClick, onSlide, showSlider } from './controls.ts';

/**
 * The sound choices live in the settings record, and each handler changes the record before it
 * tells the players or repaints. Volumes are stored as fractions and shown as percentages. The
 * picker is the one piece of state kept here: it is null until startSoundCard has run, and
 * syncSoundUI copes with that.
 */
let picker: DropdownRecord | null = null;

/**
 * Shows the voice without writing it back, so an unknown one stays saved until the user picks
 * another.
 */
function syncSndPicker() {
  // A saved voice that is not in the list counts as the first one here.
  const isKnown = UI_SOUND_LIST.some(voice => voice.id === settings.uiSound);
  ddSetValue(picker?.select ?? null, isKnown ? settings.uiSound : 'droplet');
  ddClose(picker);
}

export function syncSoundUI() {
  syncSndPicker();
  // Rounding hides the error of fractions: 100 * 0.29 gives 28.999999999999996, shown as 29.
  showSlider('set-uivolume', Math.round(100 * settings.uiVolume), '%');
  showSlider('set-musicvolume', Math.round(100 * settings.musicVolume), '%');

  const sound = document.getElementById('btn-sound');
  sound?.classList.toggle('muted', !settings.uiSounds);
  sound?.setAttribute('aria-pressed', String(settings.uiSounds));
  syncMusicMuteBtn();
}

function syncMusicMuteBtn() {
  const button = document.getElementById('btn-music-mute');
  if (!button) return;
  const { musicMuted } = settings;
  button.classList.toggle('muted', musicMuted);
  button.setAttribute('aria-pressed', String(musicMuted));
  button.setAttribute('aria-label', musicMuted ? 'Unmute game music' : 'Mute game music');
  button.title = musicMuted ? 'Game music muted. Click to unmute' : 'Game music on/off';
}

function toggleHoverMusic() {
  const isOn = flipSetting('hoverMusic');
  if (!isOn) players.ask.stopMusic();
  toast(isOn ? 'Hover music on.' : 'Hover music off.');
  // Music can start at once for the selected game, or for the first one if none is selected. An
  // empty list starts nothing.
  const game = home.ask.visible()?.[home.ask.sel() ?? 0];
  if (isOn && game) players.ask.scheduleMusic(game);
  sndFocus();
}

/**
 * Serves both the switch on the card and the button in the top bar. Only turning on makes a sound,
 * as proof that it works.
 */
function toggleUiSounds() {
  const isOn = flipSetting('uiSounds');
  if (isOn) {
    ensureAudio();
    sndFocus();
  }
  toast(isOn ? 'UI sounds on.' : 'UI sounds off.');
}

function toggleFocusOnlyAudio() {
  const isOn = flipSetting('focusOnlyAudio');
  // Comes after the flip, so that the volumes are worked out with the new value.
  players.ask.applyVolumes();
  toast(
    isOn
      ? "Focus only audio on. The hub mutes when it isn't focused."
      : 'Focus only audio off. Audio plays regardless of focus.',
  );
  sndFocus();
}

function toggleMusicMute() {
  const isMuted = flipSetting('musicMuted');
  players.ask.applyVolumes();
  toast(isMuted ? 'Game music muted.' : 'Game music on.');
}

/**
 * Takes 35 and stores 0.35. It does not touch music that is playing: the music slider's handler
 * calls applyVolumes itself afterwards.
 */
function setVolume(field: 'uiVolume' | 'musicVolume', percent: number) {
  settings[field] = percent / 100;
  saveSettings();
  syncSoundUI();
}

function startSndPicker() {
  const voices = byId<HTMLSelectElement>('set-uisound');
  voices.replaceChildren(...UI_SOUND_LIST.map(({ id, name }) => new Option(name, id)));
  picker = ddAttach(voices);
  // Not on "change": picking the voice that is marked already plays its preview too.
  picker?.menu.addEventListener('click', ({ target }) => {
    // A click on the menu's own area, between or around the voices, picks nothing.
    if (target === picker?.menu) return;
    // Counts on the select already holding the picked voice when the click reaches the menu.
    settings.uiSound = voices.value;
    saveSettings();
    sndFocus();
  });
}

export function startSoundCard() {
  onClick('set-hovermusic-toggle', toggleHoverMusic);
  onClick('set-uisounds-toggle', toggleUiSounds);
  onClick('set-focusaudio-toggle', toggleFocusOnlyAudio);
  onClick('btn-sound', toggleUiSounds);
  onClick('btn-music-mute', toggleMusicMute);

  onSlide('set-uivolume', percent => setVolume('uiVolume', percent));
  // "change" comes when the slider is let go, so the sample sounds once, at the final volume, and
  // not at every step.
  document.getElementById('set-uivolume')?.addEventListener('change', sndFocus);
  onSlide('set-musicvolume', percent => {
    setVolume('musicVolume', percent);
    players.ask.applyVolumes();
  });

  startSndPicker();
}
