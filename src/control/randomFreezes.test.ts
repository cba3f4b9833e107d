import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { PretendDevice } from '#/communication/managers/testing/PretendDevice';
import { PretendHome } from '#/communication/managers/testing/PretendHome';
import { dimmableLamps } from './testing/dimmableLamps';
import { FreezingPhone } from './testing/FreezingPhone';
import { repairNetwork } from './testing/repairNetwork';

// A phone dims a lamp. At random, the network is dead and swallows all requests, and the phone freezes for a moment or for
// hours. Each seed leads to other events, which a failed test prints in order.

const seeds = [1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12];

describe.each(dimmableLamps)('%s', (_, addLamp) => {
  describe.each(seeds)('after random freezes of the phone (seed %i)', (seed) => {
    let home: PretendHome;
    let lamp: PretendDevice;
    let setBrightness: (value: number) => void;
    let phone: FreezingPhone;
    beforeEach(async () => {
      home = new PretendHome();
      ({ lamp, setBrightness } = addLamp(home));
      lamp.state = { brightness: 0 };
      home.start();
      await vi.advanceTimersByTimeAsync(40_000); // until the app has connected its lamps

      phone = new FreezingPhone({ home, lamp, setBrightness, seed });
      for (const brightness of [1, 2, 3, 4, 5, 6, 7, 8]) {
        phone.breakOrRepairNetwork();
        phone.setBrightness(brightness);
        await phone.waitForOneOf([0, 5, 400, 1500, 3500, 12_000]);
        await phone.freezeForOneOf([100, 5000, 15_000, 25_000, 600_000, 30_000_000], {
          otherPhoneMaySet: 50 + brightness, // a value that this phone never sets
        });
        await phone.waitForOneOf([0, 300, 5000]);
      }
      await repairNetwork(home);
    });
    afterEach(() => home.stop());

    it('has received each change within 21 seconds, or not at all', () => {
      const REQUEST_AT_HOME = 10_000; // the longest time that the app waits for an answer
      const REQUEST_TO_CLOUD = 11_000; // follows if the request at home has failed
      const delays = phone.getDelays(); // without the changes that never arrived
      expect(delays).not.toEqual([]);
      for (const delay of delays)
        expect(delay, `a change arrived too late:\n${phone.history}`).toBeLessThan(
          REQUEST_AT_HOME + REQUEST_TO_CLOUD,
        );
    });

    it('is shown with its real brightness', () => {
      expect(home.shownState(lamp)?.brightness, phone.history).toBe(lamp.state.brightness);
    });

    it('still carries out new changes', async () => {
      setBrightness(100);
      await vi.advanceTimersByTimeAsync(1000);

      expect(lamp.state.brightness, phone.history).toBe(100);
      expect(home.shownState(lamp)?.brightness, phone.history).toBe(100);
    });
  });
});
