/*
 * Checks how a group's common value is found and how changes and commands reach its members. The
 * helpers that only compute are tested with plain data; the other tests share `home` and the
 * device state store, which are opened and reset before each test. Tests that write to a group
 * pass in routes in which the cloud request and publishing are mocks, while `setValue` and
 * `fetchState` are the app's own, so that the cloud's calls can be compared with what each device
 * received.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Outcome } from '#/communication/clients/deviceClient';
import { useDeviceStateStore } from '#/communication/connections/deviceStateStore';
import { pendingCommandsOf } from '#/communication/connections/pendingCommandsOf';
import { ProductIds } from '#/core/productIds';
import type { DeviceRef } from '#/devices/deviceRef';
import { fetchState, sendCommand, setValue } from '../deviceOperations';
import { openTestHome, type TestHome } from '../testing/openTestHome';
import { getCommonValue, getMemberValues, getTargets } from './groupMembers';
import { sendToGroup } from './sendToGroup';
import { writeToGroup } from './writeToGroup';

/**
 * The default product has to be one that `isLight` accepts, because the test of `getTargets`
 * counts on `ref('lamp')` being a lamp.
 */
const ref = (localDeviceId: string, productId: string = ProductIds.E27): DeviceRef => ({
  localDeviceId,
  productId,
});

// The objects in the first row are two separate ones, so they only match because their fields are
// compared. Two members with undefined share undefined, but an empty list has no first member, so
// it gives the default.
test.each([
  [
    [
      { red: 1, green: 2 },
      { red: 1, green: 2 },
    ],
    { red: 1, green: 2 },
  ],
  [
    [
      { red: 1, green: 2 },
      { red: 1, green: 3 },
    ],
    'default',
  ],
  [[0, 0], 0],
  [[undefined, undefined], undefined],
  [[undefined, 4], 'default'],
  [[], 'default'],
])('members that report %j share the value %j', (values, common) => {
  // `getCommonValue` only reads `value`; the index serves as an id to complete the member.
  const members = values.map((value, index) => ({ localDeviceId: String(index), value }));
  expect(getCommonValue<unknown>(members, 'default')).toEqual(common);
});

test('in a group with lamps, only the lamps count', () => {
  const [purifier, lamp] = [ref('purifier', ProductIds.AIR_PUVRA), ref('lamp')];
  expect(getTargets({ devices: [purifier, lamp] })).toEqual([lamp]);
  // Without a lamp, the filter finds nothing, and `getTargets` falls back to all members.
  expect(getTargets({ devices: [purifier] })).toEqual([purifier]);
  // 'mute' has no entry in the states, so it is left out. 'lamp' has a state without `mode`, so it
  // stays in the result with an undefined value.
  expect(getMemberValues(['lamp', 'mute'], { lamp: { status: 'on' } }, 'mode')).toEqual({
    lamp: undefined,
  });
});

let home: TestHome;
beforeEach(() => {
  home = openTestHome();
  // The store is shared by all tests here, so states from one test would otherwise still be there
  // in the next.
  useDeviceStateStore.getState().resetAllState();
});
afterEach(() => home.close());

/**
 * Creates new mocks for each test, so that recorded calls don't carry over. By default, the
 * cloud's answer holds neither an error nor a refusal.
 */
const createRoutes = () => ({
  setValue,
  fetchState,
  setDeviceGroupState: vi.fn(async (): Promise<Outcome> => ({ data: [] })),
  publishState: vi.fn(),
});

test('if one lamp needs the cloud, all registered members are changed through it', async () => {
  const far = home.addDevice('far', { cloudDeviceId: 'c1' });
  home.connect(far, { type: 'cloud', status: 'offline' });
  const near = home.addDevice('near', { cloudDeviceId: 'c2' });
  const fresh = home.addDevice('fresh');
  const routes = createRoutes();
  // This `status` contradicts the written value 'on', so the expected state shows which of the two
  // has to win.
  const scene = { scene: '105', status: 'off' };
  writeToGroup([ref('far'), ref('near'), ref('fresh')], 'status', 'on', scene, {}, routes);
  await home.pass(0);

  const state = { scene: '105', status: 'on' };
  expect(routes.setDeviceGroupState.mock.calls).toEqual([
    [
      [
        { id: 'c1', state },
        { id: 'c2', state },
      ],
    ],
  ]);
  // 'fresh' is not expected here, since it was added without a cloud id.
  expect(routes.publishState.mock.calls).toEqual([
    ['far', state],
    ['near', state],
  ]);
  expect(useDeviceStateStore.getState().deviceState.near).toEqual({ ...state, active_scene: '105' });
  expect([near.received, fresh.received]).toEqual([[], [{ type: 'request', ...state }]]);
});

// The first outcome is a request that failed as a whole; the second is an answer with one refusal
// per device, named by cloud id and not by local id.
test.each<[string, Outcome]>([
  ['the cloud doesn’t accept', { error: new Error('Network Error') }],
  [
    'devices refuse over the cloud',
    { data: ['c1', 'c2', 'c3'].map((deviceId) => ({ deviceId, type: 'error', error: 'busy' })) },
  ],
])('a command that %s is sent to members at home, and the others’ state is read', async (_, outcome) => {
  const far = home.addDevice('far', { cloudDeviceId: 'c1' });
  home.connect(far, { type: 'cloud' });
  const near = home.addDevice('near', { cloudDeviceId: 'c2' });
  const changed = home.addDevice('changed', { cloudDeviceId: 'c3' });
  const routes = createRoutes();
  const write = () =>
    writeToGroup([ref('far'), ref('near'), ref('changed')], 'status', 'on', undefined, {}, routes);
  // This first write gets the default answer, an accepted request, after which no device should be
  // asked for its state or get a direct message.
  write();
  await home.pass(0);
  for (const device of [far, near, changed]) {
    expect(device.request).not.toHaveBeenCalled();
    expect(device.received).toEqual([]);
  }

  routes.setDeviceGroupState.mockResolvedValue(outcome);
  write();
  // Has to come after the write and before time passes, while the command for 'changed' is still
  // pending.
  pendingCommandsOf('changed').dropReplacedBy({ status: 'off' });
  await home.pass(0);
  expect([near, far, changed].map((device) => device.received)).toEqual([
    [{ type: 'request', status: 'on' }],
    [],
    [],
  ]);
  // The counts are in the order near, far, changed: only 'far', which is connected through the
  // cloud, should be asked for its state.
  expect([near, far, changed].map(({ request }) => request.mock.calls.length)).toEqual([0, 1, 0]);
});

test('members at home don’t wait for a cloud that doesn’t answer', async () => {
  home.connect(home.addDevice('far', { cloudDeviceId: 'c1' }), { type: 'cloud', status: 'offline' });
  const near = home.addDevice('near', { cloudDeviceId: 'c2' });
  const routes = createRoutes();
  routes.setDeviceGroupState.mockImplementation(async () => {
    // The answer comes after 11 seconds, so it is still open at the first check, after 1 second,
    // and has arrived by the second, after 21.
    await new Promise((resolve) => setTimeout(resolve, 11_000));
    return { error: new Error('timeout of 11000 ms exceeded') };
  });
  writeToGroup([ref('far'), ref('near')], 'status', 'on', undefined, {}, routes);
  await home.pass(1000);
  expect(near.received).toEqual([{ type: 'request', status: 'on' }]);
  await home.pass(20_000);
  expect(near.received).toHaveLength(1);
});

test('members of a group at home are changed one by one, each with its own value from a batch', () => {
  const devices = ['a', 'b', 'c'].map((id) => home.addDevice(id, { cloudDeviceId: id }));
  const routes = createRoutes();
  const refs = ['a', 'b', 'c'].map((id) => ref(id));
  // The entries are in another order than the refs, and 'c' has none, so a mix-up of values or a
  // message to 'c' would show.
  const shares = [
    { localDeviceId: 'b', value: 3, additional: { cleaning: 'on' } },
    { localDeviceId: 'a', value: 2 },
  ];
  writeToGroup(refs, 'mode', shares, { ignored: true }, { isBatchChange: true }, routes);
  expect(routes.setDeviceGroupState).not.toHaveBeenCalled();
  expect(devices.map((device) => device.received)).toEqual([
    [{ type: 'request', mode: 2 }],
    [{ type: 'request', cleaning: 'on', mode: 3 }],
    [],
  ]);
});

test('a command for a group returns the outcome for each member', async () => {
  home.addDevice('good');
  home.addDevice('full', {}, 0);
  home.connect(home.addDevice('away'), { status: 'offline' });
  const put = { action: 'put', id: '201', commands: 's 1;' };
  // The promise is kept and only awaited after time has passed, so that the devices can answer
  // first.
  const outcomes = sendToGroup(['good', 'full', 'away'], 'routine', put, sendCommand);
  await home.pass(50);
  expect(await outcomes).toEqual([
    { deviceId: 'good', status: 'success' },
    { deviceId: 'full', status: 'error', error: 'No routine slots left' },
    { deviceId: 'away', status: 'success' },
  ]);
});
