import type { Effect } from '../effect';
import { convertEffectCommand } from '../effectCommands';
import { scenes } from '../effectsSlice';

/** The two values that a built-in scene can have as its brightness. */
const brightnessNames: Record<number, string> = { 65535: 'full', 35535: 'dimmed' };

export function getScene(label: string): Effect {
  const scene = scenes.find((candidate) => candidate.label === label);
  if (!scene) throw new Error(`There is no scene "${label}"`);
  return scene;
}

/** Returns the steps of a lamp's scene, with screen colours such as "#ff6ad0". Times are in milliseconds. */
export const getSteps = (label: string) =>
  convertEffectCommand(getScene(label)).map(({ red, green, blue, brightness, transition, duration }) => ({
    color: `#${[red, green, blue].map(toHex).join('')}`,
    brightness: brightnessNames[brightness] ?? brightness,
    fade: transition,
    wait: duration,
  }));

/** Converts a colour channel from the lamp's 16 bits to the screen's 8 bits. Values in between keep a fraction. */
const toHex = (channel: number): string => (channel / 257).toString(16).padStart(2, '0');

/** Returns how long a lamp's scene takes until it repeats. */
export function getMinutes(label: string): number {
  const milliseconds = convertEffectCommand(getScene(label)).reduce((sum, { duration }) => sum + duration, 0);
  return milliseconds / 60_000;
}
