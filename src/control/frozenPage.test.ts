import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { publishState } from '#/communication/clients/publishState';
import { cloudService } from '#/communication/cloud/api/cloudService';
import { useDeviceStateStore } from '#/communication/connections/deviceStateStore';
import { createRandom } from '#/communication/managers/testing/createRandom';
import type { PretendDevice } from '#/communication/managers/testing/PretendDevice';
import { PretendHome } from '#/communication/managers/testing/PretendHome';
import { deviceOperations } from './deviceOperations';
import { type GroupRoutes, writeToGroup } from './groups/writeToGroup';

/** The longest time between a press and its effect, in milliseconds: a request at home plus one through the cloud. */
const MAX_COMMAND_AGE = 21_000;

let home: PretendHome;
let lamp: PretendDevice;
beforeEach(() => {
  home = new PretendHome();
});
afterEach(() => home.stop());

const pass = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds);
const getShownBrightness = () => useDeviceStateStore.getState().deviceState[lamp.id]?.brightness;

interface Route {
  addLamp(): PretendDevice;
  setBrightness(value: number): void;
}

describe.each<[string, Route]>([
  ['as a request at home', { addLamp: addRestLamp, setBrightness }],
  ['over an encrypted link', { addLamp: () => home.addDevice('lamp'), setBrightness }],
  ['through the cloud', { addLamp: () => addDistantLamp('lamp'), setBrightness }],
  ['as a request for a group', { addLamp: addGroup, setBrightness: setGroupBrightness }],
])('a change that is sent %s, by a phone that freezes', (_, { addLamp, setBrightness }) => {
  const seeds = Array.from({ length: 12 }, (_, index) => index + 1);

  it.each(seeds)('is carried out soon or never, and isn’t shown if it wasn’t (seed %i)', async (seed) => {
    const random = createRandom(seed);
    const pick = <T>(list: readonly T[]): T => list[Math.floor(random() * list.length)]!;
    lamp = addLamp();
    lamp.state = { brightness: 0 };
    home.cloud.isEchoing = seed % 2 === 0;
    home.start();
    await pass(40_000);

    const pressTimes: number[] = [];
    for (let value = 1; value <= 8; value++) {
      home.isNetworkDead = random() < 0.6;
      pressTimes[value] = Date.now();
      setBrightness(value);
      await pass(pick([0, 5, 400, 1500, 3500, 12_000]));

      // While the phone is frozen, another phone may change the lamp, and the network may come back.
      const newState = { brightness: -value };
      const isChangedByOther = random() < 0.7;
      if (isChangedByOther) Object.assign(lamp.state, newState);
      if (random() < 0.5) home.isNetworkDead = false;
      await freezePage(pick([100, 5000, 15_000, 25_000, 600_000, 30_000_000]));
      if (!home.isNetworkDead && isChangedByOther)
        home.cloud.sendEvent('syncDeviceState', { deviceState: [{ deviceId: lamp.id, state: newState }] });
      await pass(pick([0, 300, 5000]));
    }
    home.isNetworkDead = false;
    home.cloud.sendEvent('connect');
    await pass(60_000);

    for (const { at, change } of lamp.receivedChanges) {
      const value = Number(change.brightness);
      expect(at - pressTimes[value]!, `the age of press ${value}`).toBeLessThan(MAX_COMMAND_AGE);
    }
    expect(getShownBrightness()).toBe(lamp.state.brightness);

    // The lamp still carries out new changes.
    setBrightness(100);
    await pass(1000);
    expect(lamp.state.brightness).toBe(100);
    expect(getShownBrightness()).toBe(100);
  });
});

/** Simulates a frozen page. When it continues, all timers that have expired in the meantime fire at once. */
async function freezePage(milliseconds: number): Promise<void> {
  (Date as unknown as { clock: { jump(milliseconds: number): void } }).clock.jump(milliseconds);
  await pass(0);
}

/** Adds a newer lamp, which accepts requests at home. */
function addRestLamp(): PretendDevice {
  return home.addDevice('lamp', { hardwareRevision: '3' });
}

function addDistantLamp(name: string): PretendDevice {
  const distantLamp = home.addDevice(name, { hardwareRevision: '3' });
  return Object.assign(distantLamp, { isServing: false, isAnnounced: false });
}

/** Adds two lamps, one of which can only be reached through the cloud. Returns the other one. */
function addGroup(): PretendDevice {
  addDistantLamp('distant');
  return addRestLamp();
}

function setBrightness(value: number): void {
  void deviceOperations.setValue(lamp.id, 'brightness', value);
}

function setGroupBrightness(value: number): void {
  const targets = [...home.devices.values()].map(({ record }) => record);
  const routes: GroupRoutes = {
    ...deviceOperations,
    setDeviceGroupState: (states) => cloudService.setDeviceGroupState('token', states),
    publishState: (id, state) => publishState(home.cloud.channel, id, state),
  };
  writeToGroup({ targets, messageKey: 'brightness', value, routes });
}
