import { expect } from 'vitest';
import { MusicSyncWaveIcon } from '../index';
import { drawIcon } from './drawIcon';

interface Wave {
  style?: 'tall' | 'low';
  music?: Music;
  /** By default, the wave has the brightness 1, which keeps the colour as it is. */
  brightness?: number;
  isDancing?: boolean;
}

interface Music {
  /** From 0 to 1. */
  volume?: number;
  /** Such as "#204060". */
  color?: string;
}

/** Draws the wave of Music Sync, and returns what can be seen of it. */
export function drawWave({ style = 'tall', music, brightness = 1, isDancing = false }: Wave) {
  const wave = drawIcon(MusicSyncWaveIcon, {
    selectedColor: music && {
      calculatedColor: music.color === undefined ? undefined : parseColor(music.color),
      hueValue: music.volume,
      lastMagnitudeValue: music.volume === undefined ? undefined : 10 * music.volume,
    },
    displayStyle: style === 'tall' ? 1 : 2,
    colorStep: 2 * brightness,
    flip: isDancing ? -1 : 0,
  });
  const line = wave.querySelector('path')!;
  return {
    color: line.getAttribute('stroke'),
    lineWidth: Number(line.getAttribute('stroke-width')),
    size: measureSize(wave),
    hiddenPart: findHiddenPart(wave),
  };
}

/** The app reports the colour as −1, −1, −1 until it has calculated the first one. */
function parseColor(color: string) {
  if (color === 'not yet known') return { red: -1, green: -1, blue: -1 };
  const [red, green, blue] = [1, 3, 5].map((start) => Number.parseInt(color.slice(start, start + 2), 16));
  return { red: red!, green: green!, blue: blue! };
}

const DRAWING = { width: 215, height: 150 };

/** Returns how large a wave is on the screen, compared with its drawing. */
function measureSize(wave: SVGSVGElement) {
  const { width, height } = wave.getBoundingClientRect();
  return {
    width: `${Math.round((width / DRAWING.width) * 100)} %`,
    height: `${Math.round((height / DRAWING.height) * 100)} %`,
  };
}

/** Returns how much of the drawing is outside the wave's frame. The frame is as wide as the drawing. */
function findHiddenPart(wave: SVGSVGElement) {
  const [left, top, width, height] = wave.getAttribute('viewBox')!.split(' ').map(Number);
  expect({ top, width }).toEqual({ top: 0, width: DRAWING.width });
  return {
    left: `${left} of ${DRAWING.width} pixels`,
    bottom: `${DRAWING.height - height!} of ${DRAWING.height} pixels`,
  };
}
