import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { publishState } from '#/communication/clients/publishState';
import { cloudService } from '#/communication/cloud/api/cloudService';
import type { PretendDevice } from '#/communication/managers/testing/PretendDevice';
import { PretendHome } from '#/communication/managers/testing/PretendHome';
import { deviceOperations } from './deviceOperations';
import { type GroupRoutes, writeToGroup } from './groups/writeToGroup';
import { dimWithRandomFreezes } from './testing/dimWithRandomFreezes';
import { freezePage } from './testing/freezePage';

// A phone can freeze in a pocket, and continue hours later. By then, the user has forgotten changes that were on their way.

let home: PretendHome;
let lamp: PretendDevice;
beforeEach(() => {
  home = new PretendHome();
});
afterEach(() => home.stop());

interface Route {
  addLamp(): PretendDevice;
  setBrightness(value: number): void;
}

describe.each<[string, Route]>([
  ['a request at home', { addLamp: addLampAtHome, setBrightness }],
  ['an encrypted link', { addLamp: addOlderLamp, setBrightness }],
  ['the cloud', { addLamp: () => addDistantLamp('lamp'), setBrightness }],
  ['a request for a group', { addLamp: addLampInGroup, setBrightness: setGroupBrightness }],
])('a lamp that is changed through %s by a phone that freezes', (_, { addLamp, setBrightness }) => {
  beforeEach(async () => {
    lamp = addLamp();
    lamp.state = { brightness: 0 };
    home.start();
    await vi.advanceTimersByTimeAsync(40_000); // until the app has connected its lamps
  });

  it('does not get a change that was still on its way when the phone froze for an hour', async () => {
    home.isNetworkDead = true;
    setBrightness(10);
    await vi.advanceTimersByTimeAsync(400);

    await freezePage(60 * 60_000);
    await repairNetwork();

    expect(lamp.state.brightness).toBe(0);
    expect(getShownBrightness()).toBe(0);
  });

  // The phone freezes eight times, each time after a change. If a test fails, it prints what has happened.
  describe.each([1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12])('again and again (random events %i)', (seed) => {
    let setAt: Record<number, number>;
    let history: string;
    beforeEach(async () => {
      ({ setAt, history } = await dimWithRandomFreezes({ home, lamp, setBrightness, seed }));
      await repairNetwork();
    });

    it('gets each change within 21 seconds or never', () => {
      for (const { at, change } of lamp.receivedChanges) {
        const delay = at - setAt[Number(change.brightness)]!;
        expect(delay, `${change.brightness} arrived too late.\n${history}`).toBeLessThan(21_000);
      }
    });

    it('is shown with its real brightness', () => {
      expect(getShownBrightness(), history).toBe(lamp.state.brightness);
    });

    it('still carries out new changes', async () => {
      setBrightness(100);
      await vi.advanceTimersByTimeAsync(1000);

      expect(lamp.state.brightness, history).toBe(100);
      expect(getShownBrightness(), history).toBe(100);
    });
  });
});

function getShownBrightness(): unknown {
  return home.shownState(lamp)?.brightness;
}

async function repairNetwork(): Promise<void> {
  home.isNetworkDead = false;
  home.cloud.sendEvent('connect');
  await vi.advanceTimersByTimeAsync(60_000);
}

function addLampAtHome(): PretendDevice {
  return home.addNewerDevice('lamp');
}

/** Adds a lamp of the first generation, which keeps an encrypted link to the phone. */
function addOlderLamp(): PretendDevice {
  return home.addDevice('lamp');
}

/** Adds a lamp that can only be reached through the cloud. */
function addDistantLamp(name: string): PretendDevice {
  return Object.assign(home.addNewerDevice(name), { isServing: false, isAnnounced: false });
}

/** Adds a lamp at home. Its group has a second lamp, which can only be reached through the cloud. */
function addLampInGroup(): PretendDevice {
  addDistantLamp('distant');
  return addLampAtHome();
}

function setBrightness(value: number): void {
  void deviceOperations.setValue(lamp.id, 'brightness', value);
}

/** Sets the brightness of all lamps, as the slider of a group does. One request to the cloud changes them together. */
function setGroupBrightness(value: number): void {
  const targets = [...home.devices.values()].map(({ record }) => record);
  const routes: GroupRoutes = {
    ...deviceOperations,
    setDeviceGroupState: (states) => cloudService.setDeviceGroupState('token', states),
    publishState: (id, state) => publishState(home.cloud.channel, id, state),
  };
  writeToGroup({ targets, messageKey: 'brightness', value, routes });
}
