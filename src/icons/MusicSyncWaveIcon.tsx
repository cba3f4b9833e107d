/*
 * Draws a wave of vertical bars that reacts to music. The path is built once, when the module
 * loads; each render only picks colour, stroke, stretch and visible part. Nothing is animated
 * here: a wave that isn't still moves because each render picks a new random offset.
 */
import Svg, { Path } from 'react-native-svg';
import type { RGBColor } from '#/core/colors/colors';
import { rgbToHex } from '#/core/colors/colorTexts';
import { clamp } from '#/core/numbers';

/** The current colour, calculated from the sound around the phone. */
export interface AudioColor {
  /** Red, green and blue are negative until the first colour has been calculated. */
  calculatedColor?: RGBColor;
  lastMagnitudeValue?: number;
  hueValue?: number;
}

interface MusicSyncWaveIconProps {
  /** The direction in which the wave jumps at each render: 1 or -1. With 0, it stays still. */
  flip: number;
  selectedColor?: AudioColor;
  /** The colour's values are multiplied by half of this number. */
  colorStep: number;
  displayStyle: number;
}

const LENGTHS = [
  2.5, 8, 18, 34, 22, 52, 84, 116, 150, 108, 70, 96, 58, 36, 62, 30, 48, 82, 66, 112, 150, 124, 78, 100, 60,
  40, 56, 28, 36, 20, 12, 6, 2.5,
];

/**
 * The pitch is 6.5 units, with a quarter more at some gaps, so that the last bar, index 32, lands
 * at x = 214, inside the width of 215. Longer bars are centred higher: one of 150 units is centred
 * at 76 and starts at y = 1.
 */
const WAVE = LENGTHS.map((length, index) => {
  const wideGaps = index <= 8 ? Math.floor(index / 2) : 4 + Math.floor(((index - 8) * 2) / 3);
  const x = 1 + index * 6.5 + wideGaps * 0.25;
  const center = 82 - (length / 150) * 6;
  return `M${x} ${center - length / 2}v${length}`;
}).join('');

const GREY: RGBColor = { red: 128, green: 128, blue: 128 };

export function MusicSyncWaveIcon({ flip, selectedColor, colorStep, displayStyle }: MusicSyncWaveIconProps) {
  const { red, green, blue } = selectedColor?.calculatedColor ?? GREY;
  const gain = colorStep / 2;
  // A hue value of 0 counts as missing too and becomes 0.3, which gives a stroke of 3.
  const hue = selectedColor?.hueValue || 0.3;
  const look = lookOf(displayStyle, selectedColor?.lastMagnitudeValue || 1, hue);
  // For a tall wave, `flip` 0 cancels the 215 in the multiplication below, so the view starts at
  // 0.
  const offset = (flip === 0 ? 215 : Math.random() * 150) - look.shift;
  return (
    <Svg
      width={215}
      height={150}
      fill="none"
      viewBox={`${offset * (displayStyle === 2 ? 1 : flip)} 0 215 ${look.height}`}
      preserveAspectRatio="none"
      style={{ transform: [{ scaleX: look.scaleX }, { scaleY: look.scaleY }] }}
    >
      <Path
        d={WAVE}
        stroke={rgbToHex({ red: red * gain, green: green * gain, blue: blue * gain }, '#ddd')}
        strokeWidth={clamp(hue * 10, 2, 5)}
        strokeLinecap={look.isSquare ? 'square' : 'round'}
        strokeLinejoin={look.isSquare ? 'miter' : 'round'}
        strokeOpacity={1}
      />
    </Svg>
  );
}

function lookOf(displayStyle: number, magnitude: number, hue: number) {
  if (displayStyle === 2) return { scaleX: 1.25 + hue, scaleY: 0.7, shift: 15, height: 80, isSquare: true };
  const plain = { scaleX: 1, scaleY: 1, shift: 0, height: 150, isSquare: false };
  if (displayStyle !== 1) return plain;
  // Magnitude 10 with hue 1 would give factors of 6 and 5, which the limits cut to 2 and 1.2.
  return { ...plain, scaleX: Math.min((magnitude / 2) * hue + 1, 2), scaleY: clamp(magnitude / 2, 0.3, 1.2) };
}
