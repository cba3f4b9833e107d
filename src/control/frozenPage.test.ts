import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { PretendHome } from '#/communication/managers/testing/PretendHome';
import { dimmableLamps } from './testing/dimmableLamps';
import { freezePage } from './testing/freezePage';
import { repairNetwork } from './testing/repairNetwork';

// A phone can freeze in a pocket, and continue hours later. By then, the user has forgotten changes that were on their way.

let home: PretendHome;
beforeEach(() => {
  home = new PretendHome();
});
afterEach(() => home.stop());

it.each(dimmableLamps)(
  '%s does not get a change that was on its way when the phone froze for an hour',
  async (_, addLamp) => {
    const { lamp, setBrightness } = addLamp(home);
    lamp.state = { brightness: 0 };
    home.start();
    await vi.advanceTimersByTimeAsync(40_000); // until the app has connected its lamps

    home.isNetworkDead = true;
    setBrightness(10);
    await vi.advanceTimersByTimeAsync(400); // The request is on its way, and hasn't timed out yet.
    await freezePage(60 * 60_000);
    await repairNetwork(home);

    expect(lamp.state.brightness).toBe(0);
    expect(home.shownState(lamp)?.brightness).toBe(0);
  },
);
