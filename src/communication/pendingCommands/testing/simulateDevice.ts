import { vi } from 'vitest';
import { sleep } from '#/core/time';
import type { DeviceMessage } from '../../messages/deviceMessage';
import { PendingCommands } from '../PendingCommands';
import type { DeliveryOutcome, Route } from '../route';

/** What happens to one message that the app sends to the device. Times are in milliseconds after sending. */
export interface SimulatedDelivery {
  /** When the message arrives. Missing if it never does. */
  arrivesAfter?: number;
  /** When the app learns what became of the message. */
  outcomeAfter: number;
  /** By default, the device accepts the message. */
  outcome?: DeliveryOutcome;
}

export const arrives: SimulatedDelivery = { arrivesAfter: 5, outcomeAfter: 10 };
export const arrivesAfterOneSecond: SimulatedDelivery = { arrivesAfter: 1000, outcomeAfter: 1005 };
export const isRefused: SimulatedDelivery = { outcomeAfter: 10, outcome: 'refused' };
/** Never arrives, which the app notices after a second. */
export const isLost: SimulatedDelivery = { outcomeAfter: 1000, outcome: 'lost' };
/** Never arrives, which the app notices only after ten seconds. */
export const timesOut: SimulatedDelivery = { outcomeAfter: 10_000, outcome: 'lost' };

/** Waits until every command has arrived or expired, and every retry is over. */
export const untilNothingIsPending = () => vi.advanceTimersByTimeAsync(120_000);

/**
 * Simulates a device and the route to it. What is left of a lost message goes through the cloud, where it always
 * arrives at once.
 */
export function simulateDevice({ keepsOrder = false, productId = '' } = {}) {
  const received: DeviceMessage[] = [];
  const device = {
    isReachable: true,
    /** What happens to the next messages, in this order. */
    nextDeliveries: [] as SimulatedDelivery[],
    /** What happens to all messages after those. */
    usualDelivery: arrives,

    /** All messages that have arrived, in this order. */
    received,
    receivedThroughCloud: [] as DeviceMessage[],
    /** What the app shows of each answer. The device answers an accepted message with the values from it. */
    shownAnswers: [] as DeviceMessage[],
    stateRequests: 0,
    mostInFlight: 0,
    /** The state of a device that applies each message as it arrives. */
    state: (): DeviceMessage => Object.assign({}, ...received),
  };

  let inFlight = 0;
  const route: Route = {
    keepsOrder,
    async request() {
      device.stateRequests++;
    },
    async deliver({ message, getRest, dropStaleValues }) {
      const {
        arrivesAfter,
        outcomeAfter,
        outcome = 'taken',
      } = device.nextDeliveries.shift() ?? device.usualDelivery;
      device.mostInFlight = Math.max(device.mostInFlight, ++inFlight);
      if (arrivesAfter !== undefined) setTimeout(() => received.push(message), arrivesAfter);
      await sleep(outcomeAfter);
      inFlight--;
      if (outcome === 'taken') device.shownAnswers.push(dropStaleValues(message));
      const rest = outcome === 'lost' && getRest();
      if (!rest) return outcome;
      device.receivedThroughCloud.push(rest);
      received.push(rest);
      return 'taken';
    },
  };

  const findRoute = () => (device.isReachable ? route : undefined);
  const pendingCommands = new PendingCommands(findRoute, () => productId);
  const submit = (message: DeviceMessage) => void pendingCommands.submit(message, findRoute());
  return Object.assign(device, { pendingCommands, submit });
}
