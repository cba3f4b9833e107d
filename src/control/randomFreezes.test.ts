import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { PretendDevice } from '#/communication/managers/testing/PretendDevice';
import { PretendHome } from '#/communication/managers/testing/PretendHome';
import { dimmableLamps } from './testing/dimmableLamps';
import { FreezingPhone } from './testing/FreezingPhone';
import { repairNetwork } from './testing/repairNetwork';

// A phone sets the brightness of a lamp eight times. At random, its network is dead, and it freezes for a moment or for
// hours. Then everything works again. A failed test prints what has happened.

const seeds = [1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12];

describe.each(dimmableLamps)('%s', (_, addLamp) => {
  describe.each(seeds)('after random freezes of the phone (seed %i)', (seed) => {
    let home: PretendHome;
    let lamp: PretendDevice;
    let phone: FreezingPhone;
    beforeEach(async () => {
      home = new PretendHome();
      phone = new FreezingPhone(home, addLamp(home), seed);
      lamp = phone.lamp;
      await phone.connect();

      for (const brightness of [1, 2, 3, 4, 5, 6, 7, 8]) {
        await phone.setBrightnessOverBadNetwork(brightness);
        await phone.freeze();
      }
      await repairNetwork(home);
    });
    afterEach(() => home.stop());

    it('has received each change within 21 seconds, or not at all', () => {
      const delays = phone.getDelaysOfReceivedChanges();

      expect(delays).not.toEqual([]);
      expect(Math.max(...delays), phone.history).toBeLessThan(21_000);
    });

    it('is shown with its real brightness', () => {
      expect(home.shownState(lamp)?.brightness, phone.history).toBe(lamp.state.brightness);
    });

    it('still carries out new changes', async () => {
      phone.setBrightness(100);
      await vi.advanceTimersByTimeAsync(1000);

      expect(lamp.state.brightness, phone.history).toBe(100);
      expect(home.shownState(lamp)?.brightness, phone.history).toBe(100);
    });
  });
});
