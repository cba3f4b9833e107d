import type { DeviceState } from '../cloud/deviceLinks.ts';
import type { Step } from './commandScript.ts';

/** The behaviour of one kind of device, as pure functions. */
export interface Behaviour {
  /** The fields that the app may write, each with a check of the value. */
  readonly writableFields: Readonly<Record<string, (value: unknown) => boolean>>;
  /** Fields whose change stops a running effect, scenario or routine. */
  readonly interruptingFields: readonly string[];
  /** Whether "request" messages need an "action": get, set or reset. */
  readonly needsAction?: boolean;
  /** Whether the device runs its routines in UTC instead of local time. */
  readonly usesUtc?: (hardwareRevision: number) => boolean;
  /** Returns a change together with its consequences. For example, a new colour also changes a lamp's mode. */
  withConsequences(state: DeviceState, change: DeviceState): DeviceState;
  /** Returns the changes that a command of a stored script causes. */
  run(step: Step): DeviceState;
  /** Returns the changes when a scene starts, or, with null, when it has ended. */
  scene(scene: string | null): DeviceState;
  /** Returns the changes at each full minute of the home's clock. `minutes` are counted from the epoch. */
  minute?(state: DeviceState, minutes: number): DeviceState;
  /** Returns how long a change takes, in milliseconds. Only called for messages without a `transitionTime`. */
  getTransitionTime?(state: DeviceState, message: DeviceState): number;
  /** Returns the changes that reset the wear of a part. */
  reset?(key: string): DeviceState;
  /** Returns the state in the form in which lamps announce it. Other devices don't announce theirs. */
  announce?(state: DeviceState): string;
  /** Describes the state for the log. */
  describe(state: DeviceState): string;
}

export const isOnOff = (value: unknown) => value === 'on' || value === 'off';

export const isNumber = (min: number, max: number) => (value: unknown) =>
  typeof value === 'number' && value >= min && value <= max;

export const isOneOf =
  (...values: unknown[]) =>
  (value: unknown) =>
    values.includes(value);

/** Returns a check for objects whose fields pass the given checks. With `partial`, fields may be missing. */
export const isRecord =
  (fields: Record<string, (value: unknown) => boolean>, partial = false) =>
  (value: unknown) =>
    typeof value === 'object' &&
    value !== null &&
    Object.entries(fields).every(([key, isValid]) => {
      const field = (value as Record<string, unknown>)[key];
      return field === undefined ? partial : isValid(field);
    });

export const isPercentage = isRecord({ percentage: isNumber(0, 100) });
/** Checks the external source that controls the light. "EXT_131" and "EXT_E131" both stand for the E1.31 standard. */
export const isExternal = isRecord(
  { mode: isOneOf('EXT_OFF', 'EXT_UDP', 'EXT_131', 'EXT_E131'), port: isNumber(0, 65535) },
  true,
);
export const isColor = isRecord({ red: isNumber(0, 255), green: isNumber(0, 255), blue: isNumber(0, 255) });
