import { beforeEach, describe, expect, it, vi } from 'vitest';
import { publishState } from '#/communication/clients/publishState';
import { cloudService } from '#/communication/cloud/api/cloudService';
import type { PretendDevice } from '#/communication/managers/testing/PretendDevice';
import { PretendHome } from '#/communication/managers/testing/PretendHome';
import { createRandom } from '#/core/testing/createRandom';
import { deviceOperations } from './deviceOperations';
import { writeToGroup } from './groups/writeToGroup';

// A phone can freeze in a pocket, and continue hours later. By then, the user has forgotten changes that were on their way.

interface Situation {
  /** Lamps of revision 1 keep an encrypted link to the phone. Newer lamps get each change in its own request. */
  hardwareRevision: '1' | '3';
  /** Whether the lamp can only be reached through the cloud. */
  isDistant?: boolean;
  /** Whether the user changes the lamp together with a distant one. */
  isInGroup?: boolean;
}

describe.each<[string, Situation]>([
  ['a newer lamp at home', { hardwareRevision: '3' }],
  ['an older lamp at home', { hardwareRevision: '1' }],
  ['a distant lamp', { hardwareRevision: '3', isDistant: true }],
  ['a lamp in a group with a distant lamp', { hardwareRevision: '3', isInGroup: true }],
])('%s', (_, { hardwareRevision, isDistant = false, isInGroup = false }) => {
  let home: PretendHome;
  let lamp: PretendDevice;
  beforeEach(async () => {
    home = new PretendHome();
    if (isInGroup) home.addNewerDevice('distant').isServing = false;
    lamp = home.addDevice('lamp', { hardwareRevision });
    lamp.isServing = !isDistant;
    lamp.state = { brightness: 0 };
    await home.startAndFinishSearching();
  });

  function setBrightness(value: number): void {
    if (isInGroup) setBrightnessOfGroup(home, value);
    else void deviceOperations.setValue('lamp', 'brightness', value);
  }

  const readBrightness = () => ({
    onLamp: lamp.state.brightness,
    inApp: home.shownState(lamp)?.brightness,
  });

  it('does not get a change that was on its way when the phone froze for an hour', async () => {
    home.isNetworkDead = true;
    setBrightness(10);
    await vi.advanceTimersByTimeAsync(400); // The request is on its way, and hasn't timed out yet.
    await freezePage(60 * 60_000);
    await repairNetwork(home);

    expect(readBrightness()).toEqual({ onLamp: 0, inApp: 0 });
  });

  // The same seed always leads to the same steps. A failed test prints them.
  it.each([1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12])('recovers from random freezes (seed %i)', async (seed) => {
    home.cloud.isEchoing = seed % 2 === 0; // some clouds send a phone its own changes back
    const random = createRandom(seed);
    const steps = [1, 2, 3, 4, 5, 6, 7, 8].map((brightness) => createRandomStep(brightness, random));
    const history = steps.map((step) => JSON.stringify(step)).join('\n');

    const sentAt: Record<number, number> = {};
    for (const step of steps) {
      sentAt[step.brightness] = Date.now();
      await changeAndFreeze(step);
    }
    await repairNetwork(home);

    const changes = lamp.receivedChanges.map(({ at, change }) => ({
      ...change,
      delay: at - sentAt[Number(change.brightness)]!,
    }));
    expect(changes, history).not.toEqual([]);
    // A request at home and one through the cloud may take 21 seconds together.
    const lateChanges = changes.filter(({ delay }) => !(delay < 21_000));
    expect.soft(lateChanges, `the lamp got changes too late\n${history}`).toEqual([]);
    const { onLamp, inApp } = readBrightness();
    expect.soft(inApp, `the app shows another brightness than the lamp has\n${history}`).toBe(onLamp);

    setBrightness(100);
    await vi.advanceTimersByTimeAsync(1000);
    const afterNextChange = readBrightness();
    expect.soft(afterNextChange, `the next change failed\n${history}`).toEqual({ onLamp: 100, inApp: 100 });
  });

  /** Sets the brightness on this phone, and freezes the phone. In the meantime, another phone may set the brightness. */
  async function changeAndFreeze(step: ReturnType<typeof createRandomStep>): Promise<void> {
    home.isNetworkDead = step.isNetworkDead;
    setBrightness(step.brightness);
    await vi.advanceTimersByTimeAsync(step.pauseBeforeFreeze);

    Object.assign(lamp.state, step.changeByOtherPhone);
    if (step.isNetworkRepaired) home.isNetworkDead = false;
    await freezePage(step.freeze);

    if (step.changeByOtherPhone && !home.isNetworkDead) {
      const deviceState = [{ deviceId: lamp.id, state: step.changeByOtherPhone }];
      home.cloud.sendEvent('syncDeviceState', { deviceState });
    }
    await vi.advanceTimersByTimeAsync(step.pauseAfterFreeze);
  }
});

/** Returns a change of the brightness, and what happens around it, in this order. All times are in milliseconds. */
function createRandomStep(brightness: number, random: () => number) {
  const pick = (list: number[]) => list[Math.floor(random() * list.length)]!;
  return {
    brightness,
    isNetworkDead: random() < 0.6,
    pauseBeforeFreeze: pick([0, 5, 400, 1500, 3500, 12_000]),
    changeByOtherPhone: random() < 0.7 ? { brightness: 50 + brightness } : null,
    isNetworkRepaired: random() < 0.5,
    freeze: pick([100, 5000, 15_000, 25_000, 600_000, 30_000_000]),
    pauseAfterFreeze: pick([0, 300, 5000]),
  };
}

/** Sends a brightness to all lamps, over the same routes as the app's groups. One request to the cloud changes them. */
function setBrightnessOfGroup(home: PretendHome, value: number): void {
  const targets = [...home.devices.values()].map(({ record }) => record);
  writeToGroup({
    targets,
    messageKey: 'brightness',
    value,
    routes: {
      ...deviceOperations,
      setDeviceGroupState: (states) => cloudService.setDeviceGroupState('token', states),
      publishState: (id, state) => publishState(home.cloud.channel, id, state),
    },
  });
}

/** Simulates a frozen page. When it continues, all timers that have expired in the meantime fire at once. */
async function freezePage(milliseconds: number): Promise<void> {
  // Vitest's fake clock can jump, but `vi` has no function for it.
  const { clock } = Date as unknown as { clock: { jump(milliseconds: number): void } };
  clock.jump(milliseconds);
  await vi.advanceTimersByTimeAsync(0);
}

/** Lets the phone reach its home and the cloud again, and waits until everything has reconnected. */
async function repairNetwork(home: PretendHome): Promise<void> {
  home.isNetworkDead = false;
  home.cloud.sendEvent('connect');
  await vi.advanceTimersByTimeAsync(60_000);
}
