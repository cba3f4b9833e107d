import { shallowEqual } from 'react-redux';
import type { DeviceMessage } from '../messages/deviceMessage';
import { type AreRivals, isSlot, lifeOfOrder } from './orderRules';
import type { Errand, Road } from './road';

export type Extras = Pick<Errand, 'options' | 'takeAnswer'>;

/** One message on its way to a device. */
export interface Trip {
  readonly number: number;
  readonly startedAt: number;
  readonly road: Road;
  readonly wishes: ReadonlyMap<string, Wish>;
  /** Nobody has said for a while what became of it. */
  isLate: boolean;
  /** Its road has failed, and it tries another. */
  isAstray: boolean;
}

/** What the device was last asked to make of one thing. */
export interface Wish {
  readonly value: unknown;
  readonly givenAt: number;
  readonly extras: Extras;
  /** Of its first trip; later ones take whichever leads to the device. */
  road?: Road;
  isDue: boolean;
  lastTrip?: Trip;
  /** Trips before this one may have been undone since. */
  provenFrom: number;
  isTaken: boolean;
  /** The device has refused it, or takes so long that its own words are worth more. */
  isLate: boolean;
}

export type Entry = [name: string, wish: Wish];

/** Where messages can overtake each other, a second one may pass a first that is stuck. */
export const mostUnderWay = ({ keepsOrder }: Road): number => (keepsOrder ? 1 : 2);

export function toMessage(entries: readonly Entry[]): DeviceMessage | undefined {
  const script = entries.find(([name]) => isSlot(name));
  if (script) return script[1].value as DeviceMessage;
  return entries.length > 0
    ? Object.fromEntries(entries.map(([name, { value }]) => [name, value]))
    : undefined;
}

/** Whether a trip that began before the wish's last one may arrive after it and undo it. */
export function canUndo(trip: Trip, [name, { value, lastTrip }]: Entry, areRivals: AreRivals): boolean {
  if (!lastTrip || trip.number >= lastTrip.number) return false;
  // By then it had arrived, or got lost, long since.
  if (lastTrip.startedAt - trip.startedAt >= lifeOfOrder()) return false;
  if (trip.road.keepsOrder && trip.road === lastTrip.road && !trip.isAstray) return false;
  return [...trip.wishes].some(
    ([earlier, wish]) =>
      areRivals(earlier, wish.value, name, value) && !(earlier === name && shallowEqual(wish.value, value)),
  );
}
