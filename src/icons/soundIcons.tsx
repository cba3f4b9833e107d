/*
 * Draws the icons for playing sounds and for Music Sync. Fixed icons are made by picture, but the
 * colour source and the sensitivity are chosen by a prop, so those two components pick their
 * shapes while rendering and pass them to Drawing themselves.
 */
import { AudioLines, Mic, MicOff, Pause, Pipette, Play, Volume2 } from 'lucide';
import { Drawing, picture } from './drawing/Drawing';
import { MUSIC_NOTE } from './drawing/musicNote';
import { rect } from './drawing/paths';
import { area, fill, line, onDisc, place, type Shape } from './drawing/shapes';
import type { IconProps } from './IconProps';

/**
 * 24 × 5/6 = 20, so the scaled grid fills the canvas exactly.
 */
const small = (draw: () => readonly Shape[]) => picture(() => place(draw(), 0, 0, 5 / 6), 20);
export const Sound = small(() => [line(Volume2)]);
export const PlayIcon = small(() => [area(Play, 'iconColor')]);
export const PauseIcon = small(() => [area(Pause, 'iconColor')]);
export const PlaySound = picture(() => onDisc([area(Play, 'iconColor')], 40, 0.8), 40);
export const PauseSound = picture(() => onDisc([area(Pause, 'iconColor')], 40, 0.8), 40);

export const MusicNoteIcon = picture(() => Object.values(MUSIC_NOTE).map((part) => fill(part)), 27);

export const MicrophoneIconOn = picture(() => [line(Mic)]);
export const MicrophoneIconOff = picture(() => [line(MicOff)]);

export enum ColorSource {
  /** The colour follows the sound. */
  AUTO = 'auto',
  CUSTOM = 'custom',
}

/**
 * Needs an entry for every ColorSource, because the component below looks up its shapes here
 * without a fallback.
 */
const COLOR_SOURCES = {
  [ColorSource.AUTO]: [line(AudioLines)],
  [ColorSource.CUSTOM]: [line(Pipette)],
};

export function MusicSyncColorSourceIcon({
  colorSource = ColorSource.AUTO,
  ...props
}: IconProps & { colorSource?: ColorSource }) {
  return <Drawing picture={{ shapes: COLOR_SOURCES[colorSource], width: 24, height: 24 }} {...props} />;
}

export enum Sensitivity {
  LOW = 'low',
  MEDIUM = 'medium',
  HIGH = 'high',
}

const MICROPHONE = line(`${rect(4, 3, 6, 11, 3)}M1.5 11v.5a5.5 5.5 0 0 0 11 0V11M7 17.5V21`);
/**
 * Ordered from the microphone outwards. The counts below take waves from the start of this list,
 * so a new wave belongs at its end.
 */
const WAVES = ['M14.5 6a5 5 0 0 1 0 5', 'M17.5 4a9 9 0 0 1 0 9', 'M20.5 2a13 13 0 0 1 0 13'];
const WAVE_COUNTS = { [Sensitivity.LOW]: 1, [Sensitivity.MEDIUM]: 2, [Sensitivity.HIGH]: 3 };

/** Shows a microphone with one to three sound waves, depending on its sensitivity. */
export function MusicSyncSensitivityIcon({
  sensitivity = Sensitivity.MEDIUM,
  ...props
}: IconProps & { sensitivity?: Sensitivity }) {
  // MEDIUM, the default, has the count 2 and so keeps the two inner waves, which start at x = 14.5
  // and 17.5.
  const waves = WAVES.slice(0, WAVE_COUNTS[sensitivity]).map((wave) => line(wave));
  return <Drawing picture={{ shapes: [MICROPHONE, ...waves], width: 24, height: 24 }} {...props} />;
}
