/*
 * Covers playing an effect on a single device with `playEffect` and on a group with
 * `playEffectOnGroup`, from the commands sent to the state shown afterwards. Tests add devices to
 * a fresh home, start an effect, and use `settle` to let all answers and timeouts happen before
 * they look at the result. `messagesOf` then shows what a device received, and the device state
 * store what the app displays. The later tests mix cloud and local connections and let the cloud
 * request fail.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { GroupCommand } from '#/communication/cloud/api/cloudService';
import { useDeviceStateStore } from '#/communication/connections/deviceStateStore';
import { pendingCommandsOf } from '#/communication/connections/pendingCommandsOf';
import { fetchState, sendCommand } from '#/control/deviceOperations';
import { openTestHome, type TestDevice, type TestHome } from '#/control/testing/openTestHome';
import { ProductIds } from '#/core/productIds';
import type { DeviceRecord } from '#/devices/devicesSlice';
import { scenes } from '#/devices/effects/effectsSlice';
import { playEffect } from './playEffect';
import { playEffectOnGroup } from './playEffectOnGroup';

const scene = (id: number) => scenes.find((effect) => effect.id === id)!;
/**
 * The first two are light effects for lamps, the third is a scenario for air purifiers.
 */
const [warmWhite, party, smoking] = [scene(100), scene(117), scene(201)];

let home: TestHome;
beforeEach(() => {
  home = openTestHome();
  // The store outlives a test. A scene or an "on" left in it would show up in the next one, for
  // example in `shownScenes`.
  useDeviceStateStore.getState().resetAllState();
});
afterEach(() => home.close());

const [OLD, NEW] = ['V1.1.1.103', 'V1.1.1.310'];
/**
 * `fields` comes last and so overrides the defaults, as with `{ firmwareVersion: OLD }`.
 */
const addLamp = (id: string, fields: Partial<DeviceRecord> = {}) =>
  home.addDevice(id, { productId: ProductIds.E27_RGB, firmwareVersion: NEW, ...fields });
const operations = { sendCommand, fetchState };

/** The messages that the device has received, without the fields that all effect commands share. */
const messagesOf = ({ received: messages }: TestDevice) =>
  messages.map(({ type, id, action, ...rest }) => {
    expect([type, id]).toEqual(['routine', '0']);
    // The values keep the order of the message's keys, so a `routine_run` becomes [action,
    // commands, scene]. Expectations depend on that order.
    return [action, ...Object.values(rest)];
  });

/**
 * Takes a promise that is already running. Time has to pass before it is awaited, because a device
 * that doesn't answer settles it only by a timeout.
 */
async function settle<T>(answer: Promise<T>): Promise<T> {
  await home.pass(25_000);
  return answer;
}

// The last column is the command string that must arrive. Light with several steps gets `l 0;`
// appended, a single command stays as it is, and a scenario stays as it is even with several
// steps. The scenario goes to a lamp here, as `playEffect` doesn't filter by product the way the
// group function does.
test.each([
  ['repeats light', warmWhite, '5ch 0 0 0 0 65535 65535 500;p 1000;l 0;'],
  ['plays one command once', { ...warmWhite, commands: '5ch 1 1 1 1 1 1 1;' }, '5ch 1 1 1 1 1 1 1;'],
  ['plays a scenario once', smoking, 'rm 7 7;p 420000;rm 3 3;p 180000;'],
])('%s', async (_name, effect, commands) => {
  const device = addLamp('a');
  expect(await settle(playEffect('a', effect, operations))).toBe(true);
  expect(messagesOf(device)).toEqual([['routine_run', commands, String(effect.id)]]);
});

test('older firmware stores an effect first, and starts it only if that worked', async () => {
  const device = addLamp('old', { firmwareVersion: OLD });
  expect(await settle(playEffect('old', warmWhite, operations))).toBe(true);
  expect(messagesOf(device).map(([action]) => action)).toEqual(['put', 'start']);

  // Empties the array in place, so that the second round is checked without the `put` and `start`
  // of the first.
  device.received.length = 0;
  device.overrideAnswer = () => null;
  expect(await settle(playEffect('old', warmWhite, operations))).toBe(false);
  // Unlike in a group, a failed `put` ends the attempt, since there are no other devices waiting
  // to start together.
  expect(messagesOf(device).map(([action]) => action)).toEqual(['put']);
  expect(device.request).toHaveBeenCalledOnce();
  // No device has this id. The promise still resolves to false instead of rejecting.
  expect(await settle(playEffect('gone', warmWhite, operations))).toBe(false);
});

test('a local lamp is shown as on after it has accepted an effect, unless it was switched off since', async () => {
  const isOn = (id: string) => useDeviceStateStore.getState().deviceState[id]?.status === 'on';
  const lamps = ['single', 'mute', 'late', 'grouped'].map((id) => addLamp(id));
  const [single, mute, late, grouped] = lamps as [TestDevice, TestDevice, TestDevice, TestDevice];
  mute.overrideAnswer = () => null;
  // The three effects are started without waiting. The `play` call below lets the time pass for
  // them too.
  void playEffect('single', warmWhite, operations);
  void playEffect('mute', warmWhite, operations);
  void playEffect('late', warmWhite, operations);
  // Submitted after the effect, so it is the newer command, and its delivery never ends, so it is
  // still pending when the lamp accepts the effect. That acceptance must not turn the display back
  // to "on".
  void pendingCommandsOf('late').submit({ status: 'off' }, { deliver: () => new Promise(() => {}) });
  await play([grouped]);
  expect([single, mute, late, grouped].map(({ device }) => isOn(device.localDeviceId))).toEqual([
    true,
    false,
    false,
    true,
  ]);
});

/**
 * Each call gets its own cloud mock by default, which succeeds. Tests that inspect the request or
 * need another answer pass theirs.
 */
const play = (devices: TestDevice[], effect = warmWhite, sendGroupCommand = vi.fn(async () => ({}))) => {
  const refs = devices.map(({ device: { localDeviceId, productId } }) => ({ localDeviceId, productId }));
  return settle(playEffectOnGroup(refs, effect, { ...operations, sendGroupCommand }));
};

test('in a room, light goes to the lamps and scenarios to the purifiers', async () => {
  const lamp = addLamp('lamp');
  const purifier = home.addDevice('purifier', { productId: ProductIds.AIR_PUVRA });
  expect(await play([lamp, purifier], party)).toEqual(['lamp']);
  expect([messagesOf(lamp).length, messagesOf(purifier).length]).toEqual([1, 0]);
  expect(await play([lamp, purifier], smoking)).toEqual(['purifier']);
  // The counts add up over both plays: the lamp still has its one message from `party`, and the
  // purifier now has its first.
  expect([messagesOf(lamp).length, messagesOf(purifier).length]).toEqual([1, 1]);
});

test('local lamps start together, even if one of them needs two commands', async () => {
  // `fast` and `mute` could do with one command, but `old` can't, so the group falls back to two.
  const [fast, old, mute] = [addLamp('fast'), addLamp('old', { firmwareVersion: OLD }), addLamp('mute')];
  mute.overrideAnswer = () => null;
  expect(await play([fast, old, mute])).toEqual(['fast', 'old']);
  for (const lamp of [fast, old])
    expect(messagesOf(lamp).map(([action]) => action)).toEqual(['put', 'start']);
  // The lamp misses both `put` and `start`, yet its state is fetched once, after the last command.
  expect(mute.request).toHaveBeenCalledOnce();
});

/** Three lamps: one connected through the cloud, one connected locally, and one that the cloud doesn't know. */
function addMixedGroup() {
  const far = addLamp('far', { cloudDeviceId: 'c1' });
  // This one connection decides the path for the whole group.
  home.connect(far, { type: 'cloud' });
  return { far, near: addLamp('near', { cloudDeviceId: 'c2' }), fresh: addLamp('fresh') };
}
/**
 * Lists [id, scene] pairs from the store and drops devices without a scene. `fresh` is missing
 * from the expected list although it accepts the effect, because the local path stores no scene.
 */
const shownScenes = () =>
  Object.entries(useDeviceStateStore.getState().deviceState).flatMap(([id, { active_scene }]) =>
    active_scene ? [[id, active_scene]] : [],
  );

test('a group uses the cloud if one lamp does, except for lamps that the cloud does not know', async () => {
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
  // The outer list holds the calls, the next one the arguments of a call, and the innermost the
  // devices. One entry on the outer level thus proves a single request for both lamps.
  expect(sendGroupCommand.mock.calls).toEqual([
    [
      [
        { id: 'c1', firstCommand },
        { id: 'c2', firstCommand },
      ],
    ],
  ]);
  expect([messagesOf(far), messagesOf(near), messagesOf(fresh).length]).toEqual([[], [], 1]);
  expect(shownScenes()).toEqual([
    ['far', '100'],
    ['near', '100'],
  ]);
});

// Both cases end with ['near'], but by different routes. After a failed request, both lamps count
// as refused and `near` is retried over its local link. In the second case, the answer refuses
// only 'c1', so `near` has already accepted through the cloud.
test.each([
  ['fails', () => Promise.reject(new Error('Network Error')), ['near']],
  [
    'misses a lamp',
    async () => ({
      firstCommandResponse: [
        { deviceId: 'c1', msg: 'device is probably offline', connected: false },
        { deviceId: 'c2', type: 'success' },
      ],
    }),
    ['near'],
  ],
])(
  'if a request %s, local links are used, and the state of lamps without one is fetched',
  async (_name, answer, taken) => {
    const { far, near } = addMixedGroup();
    expect(await play([far, near], warmWhite, vi.fn(answer) as never)).toEqual(taken);
    // `far` was shown as playing before the answer came, and without a local link it can't be
    // retried, so the app has to ask for its real state.
    expect(far.request).toHaveBeenCalledOnce();
    expect(near.request).not.toHaveBeenCalled();
  },
);
