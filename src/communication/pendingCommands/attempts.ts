import { shallowEqual } from 'react-redux';
import type { DeviceMessage } from '../messages/deviceMessage';
import { type AreConflicting, commandLifetime, isSlot } from './commandRules';
import type { Delivery, Route } from './route';

export type Extras = Pick<Delivery, 'options' | 'onAnswer'>;

/** A message in flight to a device. */
export interface Attempt {
  readonly number: number;
  readonly startedAt: number;
  readonly route: Route;
  readonly wantedValues: ReadonlyMap<string, WantedValue>;
  /** Whether the outcome is overdue. From then on, the message doesn't hold up others. */
  isLate: boolean;
  /** Whether the first route has failed, and the message is being sent over another one. */
  isRerouted: boolean;
}

/** The latest value that was requested for one property or slot of a device. */
export interface WantedValue {
  readonly value: unknown;
  readonly submittedAt: number;
  readonly extras: Extras;
  /** The route of the first attempt. Later attempts use any route that reaches the device. */
  route?: Route;
  isDue: boolean;
  lastAttempt?: Attempt;
  /** The number of the first attempt whose success counts. The effect of earlier attempts may have been undone. */
  validFromAttempt: number;
  isTaken: boolean;
  /**
   * Whether the command has failed, or its outcome is overdue. Until then, other values that the device reports are
   * ignored as stale.
   */
  isLate: boolean;
}

export type Entry = [name: string, wanted: WantedValue];

/**
 * The most messages that may be in flight on a route. If messages can overtake each other, a second one may pass one
 * that is stuck.
 */
export const maxInFlight = ({ keepsOrder }: Route): number => (keepsOrder ? 1 : 2);

export function toMessage(entries: readonly Entry[]): DeviceMessage | undefined {
  const script = entries.find(([name]) => isSlot(name));
  if (script) return script[1].value as DeviceMessage;
  return entries.length > 0
    ? Object.fromEntries(entries.map(([name, { value }]) => [name, value]))
    : undefined;
}

/** Whether an earlier attempt may arrive after the latest one for this value, and undo it. */
export function canUndo(
  attempt: Attempt,
  [name, { value, lastAttempt }]: Entry,
  areConflicting: AreConflicting,
): boolean {
  if (!lastAttempt || attempt.number >= lastAttempt.number) return false;
  // If the latest attempt started a whole command lifetime later, the earlier one had already arrived or been lost.
  if (lastAttempt.startedAt - attempt.startedAt >= commandLifetime()) return false;
  if (attempt.route.keepsOrder && attempt.route === lastAttempt.route && !attempt.isRerouted) return false;
  return [...attempt.wantedValues].some(
    ([earlier, wanted]) =>
      areConflicting(earlier, wanted.value, name, value) &&
      !(earlier === name && shallowEqual(wanted.value, value)),
  );
}
