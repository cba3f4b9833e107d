import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { GroupCommand } from '#/communication/cloud/api/cloudService';
import { useDeviceStateStore } from '#/communication/connections/deviceStateStore';
import { ordersOf } from '#/communication/connections/ordersOf';
import { fetchState, sendCommand } from '#/control/deviceOperations';
import { openTestHome, type TestDevice, type TestHome } from '#/control/testing/openTestHome';
import { ProductIds } from '#/core/productIds';
import type { DeviceRecord } from '#/devices/devicesSlice';
import { scenes } from '#/devices/effects/effectsSlice';
import { playEffect } from './playEffect';
import { playEffectOnGroup } from './playEffectOnGroup';

const scene = (id: number) => scenes.find((effect) => effect.id === id)!;
const [warmWhite, party, smoking] = [scene(100), scene(117), scene(201)];

let home: TestHome;
beforeEach(() => {
  home = openTestHome();
  useDeviceStateStore.getState().resetAllState();
});
afterEach(() => home.close());

const [OLD, NEW] = ['V1.1.1.103', 'V1.1.1.310'];
const addLamp = (id: string, fields: Partial<DeviceRecord> = {}) =>
  home.addDevice(id, { productId: ProductIds.E27_RGB, firmwareVersion: NEW, ...fields });
const routes = { sendCommand, fetchState };

/** What the device was told, without what all commands for effects share. */
const heard = ({ heard: messages }: TestDevice) =>
  messages.map(({ type, id, action, ...rest }) => {
    expect([type, id]).toEqual(['routine', '0']);
    return [action, ...Object.values(rest)];
  });

async function settle<T>(answer: Promise<T>): Promise<T> {
  await home.pass(25_000);
  return answer;
}

test.each([
  ['light goes round', warmWhite, '5ch 0 0 0 0 65535 65535 500;p 1000;l 0;'],
  ['a single command does not', { ...warmWhite, commands: '5ch 1 1 1 1 1 1 1;' }, '5ch 1 1 1 1 1 1 1;'],
  ['a scenario ends', smoking, 'rm 7 7;p 420000;rm 3 3;p 180000;'],
])('%s', async (_name, effect, commands) => {
  const device = addLamp('a');
  expect(await settle(playEffect('a', effect, routes))).toBe(true);
  expect(heard(device)).toEqual([['routine_run', commands, String(effect.id)]]);
});

test('older firmware stores an effect first, and starts nothing that it has not stored', async () => {
  const device = addLamp('old', { firmwareVersion: OLD });
  expect(await settle(playEffect('old', warmWhite, routes))).toBe(true);
  expect(heard(device).map(([action]) => action)).toEqual(['put', 'start']);

  device.heard.length = 0;
  device.interfere = () => null;
  expect(await settle(playEffect('old', warmWhite, routes))).toBe(false);
  expect(heard(device).map(([action]) => action)).toEqual(['put']);
  expect(device.request).toHaveBeenCalledOnce();
  expect(await settle(playEffect('gone', warmWhite, routes))).toBe(false);
});

test('a lamp at home that has taken an effect is shown as on, unless it was switched off meanwhile', async () => {
  const isOn = (id: string) => useDeviceStateStore.getState().deviceState[id]?.status === 'on';
  const lamps = ['single', 'mute', 'late', 'grouped'].map((id) => addLamp(id));
  const [single, mute, late, grouped] = lamps as [TestDevice, TestDevice, TestDevice, TestDevice];
  mute.interfere = () => null;
  void playEffect('single', warmWhite, routes);
  void playEffect('mute', warmWhite, routes);
  void playEffect('late', warmWhite, routes);
  void ordersOf('late').give({ status: 'off' }, { carry: () => new Promise(() => {}) });
  await play([grouped]);
  expect([single, mute, late, grouped].map(({ device }) => isOn(device.localDeviceId))).toEqual([
    true,
    false,
    false,
    true,
  ]);
});

const play = (devices: TestDevice[], effect = warmWhite, sendGroupCommand = vi.fn(async () => ({}))) => {
  const refs = devices.map(({ device: { localDeviceId, productId } }) => ({ localDeviceId, productId }));
  return settle(playEffectOnGroup(refs, effect, { ...routes, sendGroupCommand }));
};

test('in a room light reaches the lamps, a scenario the air purifiers', async () => {
  const lamp = addLamp('lamp');
  const purifier = home.addDevice('purifier', { productId: ProductIds.AIR_PUVRA });
  expect(await play([lamp, purifier], party)).toEqual(['lamp']);
  expect([heard(lamp).length, heard(purifier).length]).toEqual([1, 0]);
  expect(await play([lamp, purifier], smoking)).toEqual(['purifier']);
  expect([heard(lamp).length, heard(purifier).length]).toEqual([1, 1]);
});

test('lamps at home begin together, even if one of them needs two commands', async () => {
  const [fast, old, mute] = [addLamp('fast'), addLamp('old', { firmwareVersion: OLD }), addLamp('mute')];
  mute.interfere = () => null;
  expect(await play([fast, old, mute])).toEqual(['fast', 'old']);
  for (const lamp of [fast, old]) expect(heard(lamp).map(([action]) => action)).toEqual(['put', 'start']);
  expect(mute.request).toHaveBeenCalledOnce();
});

/** One lamp that only the cloud reaches, one that it could reach too, and one that it does not know. */
function addMixedGroup() {
  const far = addLamp('far', { cloudDeviceId: 'c1' });
  home.connect(far, { type: 'cloud' });
  return { far, near: addLamp('near', { cloudDeviceId: 'c2' }), fresh: addLamp('fresh') };
}
const shownScenes = () =>
  Object.entries(useDeviceStateStore.getState().deviceState).flatMap(([id, { active_scene }]) =>
    active_scene ? [[id, active_scene]] : [],
  );

test('one lamp in the cloud sends the group through it, but for one that the cloud does not know', async () => {
  const { far, near, fresh } = addMixedGroup();
  const sendGroupCommand = vi.fn(async (_list: GroupCommand[]) => ({}));
  expect(await play([far, near, fresh], warmWhite, sendGroupCommand as never)).toEqual([
    'far',
    'near',
    'fresh',
  ]);
  const firstCommand = {
    type: 'routine',
    commands: `${warmWhite.commands}l 0;`,
    id: '0',
    scene: '100',
    action: 'routine_run',
  };
  expect(sendGroupCommand.mock.calls).toEqual([
    [
      [
        { id: 'c1', firstCommand },
        { id: 'c2', firstCommand },
      ],
    ],
  ]);
  expect([heard(far), heard(near), heard(fresh).length]).toEqual([[], [], 1]);
  expect(shownScenes()).toEqual([
    ['far', '100'],
    ['near', '100'],
  ]);
});

test.each([
  ['failed', () => Promise.reject(new Error('Network Error')), ['near']],
  [
    'missed a lamp',
    async () => ({
      firstCommandResponse: [
        { deviceId: 'c1', msg: 'device is probably offline', connected: false },
        { deviceId: 'c2', type: 'success' },
      ],
    }),
    ['near'],
  ],
])(
  'after a request that %s, links at home help and the others tell the truth',
  async (_name, answer, taken) => {
    const { far, near } = addMixedGroup();
    expect(await play([far, near], warmWhite, vi.fn(answer) as never)).toEqual(taken);
    expect(far.request).toHaveBeenCalledOnce();
    expect(near.request).not.toHaveBeenCalled();
  },
);
