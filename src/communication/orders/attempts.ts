import { shallowEqual } from 'react-redux';
import type { DeviceMessage } from '../messages/deviceMessage';
import { type AreRivals, isSlot, lifeOfOrder } from './orderRules';
import type { Delivery, Route } from './route';

export type Extras = Pick<Delivery, 'options' | 'takeAnswer'>;

/** One message on its way to a device. */
export interface Attempt {
  readonly number: number;
  readonly startedAt: number;
  readonly route: Route;
  readonly wantedValues: ReadonlyMap<string, WantedValue>;
  /** Nobody has said for a while what became of it. */
  isLate: boolean;
  /** Its route has failed, and it tries another. */
  isAstray: boolean;
}

/** What the device was last asked to make of one thing. */
export interface WantedValue {
  readonly value: unknown;
  readonly givenAt: number;
  readonly extras: Extras;
  /** Of its first attempt; later ones take whichever leads to the device. */
  route?: Route;
  isDue: boolean;
  lastAttempt?: Attempt;
  /** Attempts before this one may have been undone since. */
  provenFrom: number;
  isTaken: boolean;
  /** The device has refused it, or takes so long that its own words are worth more. */
  isLate: boolean;
}

export type Entry = [name: string, wanted: WantedValue];

/** Where messages can overtake each other, a second one may pass a first that is stuck. */
export const mostUnderWay = ({ keepsOrder }: Route): number => (keepsOrder ? 1 : 2);

export function toMessage(entries: readonly Entry[]): DeviceMessage | undefined {
  const script = entries.find(([name]) => isSlot(name));
  if (script) return script[1].value as DeviceMessage;
  return entries.length > 0
    ? Object.fromEntries(entries.map(([name, { value }]) => [name, value]))
    : undefined;
}

/** Whether an attempt that began before the wanted value's last one may arrive after it and undo it. */
export function canUndo(
  attempt: Attempt,
  [name, { value, lastAttempt }]: Entry,
  areRivals: AreRivals,
): boolean {
  if (!lastAttempt || attempt.number >= lastAttempt.number) return false;
  // By then it had arrived, or got lost, long since.
  if (lastAttempt.startedAt - attempt.startedAt >= lifeOfOrder()) return false;
  if (attempt.route.keepsOrder && attempt.route === lastAttempt.route && !attempt.isAstray) return false;
  return [...attempt.wantedValues].some(
    ([earlier, wanted]) =>
      areRivals(earlier, wanted.value, name, value) &&
      !(earlier === name && shallowEqual(wanted.value, value)),
  );
}
