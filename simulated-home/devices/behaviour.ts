import type { DeviceState } from '../cloud/deviceLinks.ts';
import type { Step } from './commandScript.ts';

/** How one kind of device lives: pure answers to what happens to it. */
export interface Behaviour {
  /** What the app may write, and whether a value makes sense. */
  readonly writes: Readonly<Record<string, (value: unknown) => boolean>>;
  /** Keys whose change ends a running effect, scenario or routine. */
  readonly interrupts: readonly string[];
  /** Its messages say what they want with an "action": get, set or reset. */
  readonly needsAction?: boolean;
  /** Whether its routines go by UTC instead of the home's own time. */
  readonly keepsUtc?: (hardwareRevision: number) => boolean;
  /** All that a change brings about, the change itself included. */
  follow(state: DeviceState, change: DeviceState): DeviceState;
  /** What a command of a stored script changes. */
  run(step: Step): DeviceState;
  /** What changes when a scene begins to play, or (null) when it has ended. */
  scene(scene: string | null): DeviceState;
  /** What a minute of the home's time changes; `minutes` counts them since the epoch. */
  minute?(state: DeviceState, minutes: number): DeviceState;
  /** Milliseconds that a change takes when nobody asked for a pace. */
  pace?(state: DeviceState, message: DeviceState): number;
  /** Brings a worn part back to new. */
  reset?(key: string): DeviceState;
  /** The state as a lamp's announcement tells it; the others announce none. */
  announce?(state: DeviceState): string;
  /** The state in a few words for a person. */
  describe(state: DeviceState): string;
}

export const isOnOff = (value: unknown) => value === 'on' || value === 'off';

export const isNumber = (least: number, most: number) => (value: unknown) =>
  typeof value === 'number' && value >= least && value <= most;

export const isOneOf =
  (...values: unknown[]) =>
  (value: unknown) =>
    values.includes(value);

/** A record with these fields; `partial` records may lack some. */
export const isRecord =
  (fields: Record<string, (value: unknown) => boolean>, partial = false) =>
  (value: unknown) =>
    typeof value === 'object' &&
    value !== null &&
    Object.entries(fields).every(([key, fits]) => {
      const field = (value as Record<string, unknown>)[key];
      return field === undefined ? partial : fits(field);
    });

export const isPercentage = isRecord({ percentage: isNumber(0, 100) });
/** Who may steer the light from outside; the standard's name is spelt in two ways. */
export const isExternal = isRecord(
  { mode: isOneOf('EXT_OFF', 'EXT_UDP', 'EXT_131', 'EXT_E131'), port: isNumber(0, 65535) },
  true,
);
export const isColor = isRecord({ red: isNumber(0, 255), green: isNumber(0, 255), blue: isNumber(0, 255) });
