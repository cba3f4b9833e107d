import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { publishState } from '#/communication/clients/publishState';
import { cloudService } from '#/communication/cloud/api/cloudService';
import { useDeviceStateStore } from '#/communication/connections/deviceStateStore';
import { createRandom } from '#/communication/managers/testing/createRandom';
import type { PretendDevice } from '#/communication/managers/testing/PretendDevice';
import { PretendHome } from '#/communication/managers/testing/PretendHome';
import { deviceOperations } from './deviceOperations';
import { writeToGroup } from './groups/writeToGroup';

/** The longest time between a press and its effect, in milliseconds: a request at home plus one through the cloud. */
const MAX_COMMAND_AGE = 21_000;

let home: PretendHome;
let lamp: PretendDevice;
const pass = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds);

/** Simulates a frozen page. When it continues, all timers that have expired in the meantime fire at once. */
async function freezePage(milliseconds: number): Promise<void> {
  (Date as unknown as { clock: { jump(milliseconds: number): void } }).clock.jump(milliseconds);
  await pass(0);
}

beforeEach(() => {
  home = new PretendHome();
});
afterEach(() => home.stop());

const shown = () => useDeviceStateStore.getState().deviceState[lamp.id]?.brightness;
const press = (value: number) => void deviceOperations.setValue(lamp.id, 'brightness', value);
const pressInGroup = (value: number) =>
  writeToGroup(
    [...home.devices.values()].map(({ record }) => record),
    'brightness',
    value,
    undefined,
    {},
    {
      ...deviceOperations,
      setDeviceGroupState: (states) => cloudService.setDeviceGroupState('token', states),
      publishState: (id, state) => publishState(home.cloud.channel, id, state),
    },
  );

const atHome = () => home.addDevice('lamp', { hardwareRevision: '3' });
const addGroup = () => {
  onlyInCloud('far');
  return atHome();
};
const onlyInCloud = (name: string) =>
  Object.assign(home.addDevice(name, { hardwareRevision: '3' }), { isServing: false, isAnnounced: false });

describe.each<[string, () => PretendDevice, (value: number) => void]>([
  ['a request at home', atHome, press],
  ['an encrypted link', () => home.addDevice('lamp'), press],
  ['the cloud', () => onlyInCloud('lamp'), press],
  ['a request for a group', addGroup, pressInGroup],
])('a press on a phone that freezes (%s)', (_, add, setBrightness) => {
  it.each(Array.from({ length: 12 }, (_, seed) => seed + 1))(
    'is carried out soon or never, and is not shown as done if it wasn’t (seed %i)',
    async (seed) => {
      const random = createRandom(seed);
      const pick = <T>(list: readonly T[]): T => list[Math.floor(random() * list.length)]!;
      lamp = add();
      lamp.state = { brightness: 0 };
      home.cloud.isEchoing = seed % 2 === 0;
      home.start();
      await pass(40_000);
      const pressedAt: number[] = [];
      for (let value = 1; value <= 8; value++) {
        home.isNetworkDead = random() < 0.6;
        pressedAt[value] = Date.now();
        setBrightness(value);
        await pass(pick([0, 5, 400, 1500, 3500, 12_000]));
        const newState = { brightness: -value };
        const isSwitched = random() < 0.7;
        if (isSwitched) Object.assign(lamp.state, newState);
        if (random() < 0.5) home.isNetworkDead = false;
        await freezePage(pick([100, 5000, 15_000, 25_000, 600_000, 30_000_000]));
        if (!home.isNetworkDead && isSwitched)
          home.cloud.sendEvent('syncDeviceState', { deviceState: [{ deviceId: lamp.id, state: newState }] });
        await pass(pick([0, 300, 5000]));
      }
      home.isNetworkDead = false;
      home.cloud.sendEvent('connect');
      await pass(60_000);
      for (const { at, change } of lamp.receivedChanges) {
        const value = Number(change.brightness);
        expect(at - pressedAt[value]!, `the age of press ${value}`).toBeLessThan(MAX_COMMAND_AGE);
      }
      expect(shown()).toBe(lamp.state.brightness);
      setBrightness(100);
      await pass(1000);
      expect([lamp.state.brightness, shown()]).toEqual([100, 100]);
    },
  );
});
