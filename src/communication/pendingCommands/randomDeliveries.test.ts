/*
 * Each of 60 seeds plays twelve commands against a simulated device whose network delays,
 * duplicates or loses them, and checks that the device finally holds the last value submitted for
 * each property. One generator makes all choices, so adding or reordering `pick` calls changes the
 * case behind every seed.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createRandom } from '#/core/testing/createRandom';
import type { DeviceMessage } from '../messages/deviceMessage';
import {
  type SimulatedDelivery,
  simulateDevice,
  timesOut,
  untilNothingIsPending,
} from './testing/simulateDevice';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it.each(Array.from({ length: 60 }, (_, index) => index + 1))(
  'a device ends up in the last requested state, whatever the network does (seed %i)',
  async (seed) => {
    const random = createRandom(seed);
    const pick = <T>(choices: readonly T[]): T => choices[Math.floor(random() * choices.length)]!;

    /** Decides whether and when a message arrives, and what the app learns about that. */
    function createSimulatedDelivery(): SimulatedDelivery {
      const arrivesAfter = pick([5, 50, 400, 2500, 9000]);
      const isAnswered = { arrivesAfter, outcomeAfter: arrivesAfter + pick([5, 600]) };
      // The third choice arrives although the app is told after ten seconds that it was lost, so a
      // repetition can reach a device that has already applied the command.
      return pick([isAnswered, timesOut, { ...timesOut, arrivesAfter }]);
    }

    const device = simulateDevice();
    const requestedState: DeviceMessage = {};
    const history: object[] = [];
    for (let value = 0; value < 12; value++) {
      const delivery = createSimulatedDelivery();
      device.nextDeliveries.push(delivery);
      const property = pick(['status', 'brightness', 'mode']);
      // Values count up from 0 to 11 and never repeat, so a stale value can't pass for the
      // expected one.
      requestedState[property] = value;
      history.push({ submitted: { [property]: value }, delivery });
      device.submit({ [property]: value });
      await vi.advanceTimersByTimeAsync(pick([0, 20, 200, 1500]));
    }
    await untilNothingIsPending();

    const events = [...history, { received: device.received }].map((event) => JSON.stringify(event));
    expect(device.state(), events.join('\n')).toEqual(requestedState);
  },
);
