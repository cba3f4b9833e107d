/*
 * Exercises the hooks through which controls read and write the state of devices and groups.
 * Before each test, two connected devices of one product, `a` and `b`, form the group `g`, and
 * both send through the same mock. `draw` renders a hook and returns a record that later renders
 * update, while `report` puts state into the device state store as if a device had sent it. The
 * tests then compare that record, and the arguments that reached `send`.
 */
import { Provider } from 'react-redux';
import { beforeEach, expect, test, vi } from 'vitest';
import type { DeviceClient } from '#/communication/clients/deviceClient';
import { settingsSyncSlice } from '#/communication/cloud/sync/settingsSyncSlice';
import { useConnectionStore } from '#/communication/connections/connectionStore';
import { useDeviceStateStore } from '#/communication/connections/deviceStateStore';
import { accountSlice } from '#/core/account/accountSlice';
import { ProductIds } from '#/core/productIds';
import { changeAndDraw } from '#/core/store/testing/changeAndDraw';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { deviceGroupActions, deviceGroupsSlice } from '#/devices/deviceGroupsSlice';
import { deviceActions, devicesSlice } from '#/devices/devicesSlice';
import { effectsSlice } from '#/devices/effects/effectsSlice';
import { deviceConfigActions, deviceConfigSlice } from '#/devices/products/deviceConfigSlice';
import { getLocalConfigByProductId } from '#/devices/products/productConfigs/localConfigs';
import { ActiveSceneTraitId, BrightnessTraitId, StatusTraitId } from '#/devices/products/traitIds';
import { roomsSlice } from '#/devices/roomsSlice';
import { routinesSlice } from '#/devices/schedules/routinesSlice';
import { timersSlice } from '#/devices/schedules/timersSlice';
import { drawPage } from '#/platform/testing/drawPage';
import { DeviceStateProvider } from './DeviceStateProvider';
import { useCommandGroupState } from './groups/useCommandGroupState';
import { useDeviceGroupState } from './groups/useDeviceGroupState';
import { useScenes, useScenesColor } from './lamps/scenes';
import { useDeviceMode } from './lamps/useDeviceMode';
import { useDeviceState, useDeviceStateSelector, useDeviceStateSetter } from './useDeviceState';

// Vitest moves this call above the imports, so the modules loaded below already get the mocked
// socket.
vi.mock('#/communication/cloud/socket/socket');

const productId = ProductIds.E27_RGB;
/**
 * A function rather than a store, so that each test starts with a fresh one. Its return type also
 * serves as the type of `store`.
 */
const openStore = () =>
  createTestStore([
    accountSlice,
    deviceConfigSlice,
    deviceGroupsSlice,
    devicesSlice,
    effectsSlice,
    roomsSlice,
    routinesSlice,
    settingsSyncSlice,
    timersSlice,
  ]);
let store: ReturnType<typeof openStore>;
/**
 * Accepts any arguments and resolves to undefined. Each entry in `send.mock.calls` is the message
 * followed by the options.
 */
const send = vi.fn(async (..._message: unknown[]) => {});

/**
 * Await this before reading a drawn value, or the value may still be from the previous render.
 */
const report = (localDeviceId: string, state: Record<string, unknown>) =>
  changeAndDraw(() => useDeviceStateStore.getState().updateDeviceState({ localDeviceId, state }));

interface Drawn<T> {
  times: number;
  last: T;
}

/** Records the last value that `read` has returned, and the number of renders. */
function Reader({ read, drawn }: { read: () => unknown; drawn: Partial<Drawn<unknown>> }) {
  // Calling `read` while rendering allows it to use hooks. Writing to `drawn` triggers no render
  // itself, so the count isn't distorted by the recording.
  drawn.last = read();
  drawn.times = (drawn.times ?? 0) + 1;
  return null;
}

/**
 * The returned object stays the same and is updated by each render. Read `last` from it again
 * after a change, because a destructured copy keeps the old value.
 */
function draw<T>(read: () => T): Drawn<T> {
  const drawn: Partial<Drawn<T>> = {};
  drawPage(
    <Provider store={store}>
      <DeviceStateProvider>
        <Reader read={read} drawn={drawn} />
      </DeviceStateProvider>
    </Provider>,
  );
  // The cast relies on the first render being finished when `drawPage` returns.
  return drawn as Drawn<T>;
}

beforeEach(() => {
  // The mock is shared by the whole file. This forgets its calls but keeps its implementation.
  send.mockClear();
  store = openStore();
  store.dispatch(deviceConfigActions.addDeviceConfig(getLocalConfigByProductId(productId)!));
  // This store belongs to its module and outlives a test, so earlier reports would otherwise show
  // up in the next one.
  useDeviceStateStore.getState().resetAllState();
  for (const localDeviceId of ['a', 'b']) {
    store.dispatch(deviceActions.addDevice({ localDeviceId, productId, onboardingComplete: true }));
    const client = { send, release: () => {} } as Partial<DeviceClient> as DeviceClient;
    // Also brings back devices that an earlier test has left unreachable or offline.
    useConnectionStore
      .getState()
      .setConnection({ localDeviceId, type: 'local', status: 'connected', client });
  }
  const devices = ['a', 'b'].map((localDeviceId) => ({ localDeviceId, productId }));
  store.dispatch(deviceGroupActions.addDeviceGroup({ id: 'g', name: '', type: 'group', devices }));
});

test('a control reads and writes one property of a device', async () => {
  const control = draw(() => useDeviceState('a', StatusTraitId, 'off'));
  const [value, setValue, messageKey] = control.last;
  expect([value, messageKey]).toEqual(['off', 'status']);
  // The second argument adds fields to the message itself, next to the status. The options, sent
  // separately, stay empty.
  await setValue('on', { transition: 1 });
  expect(send.mock.calls).toEqual([[{ type: 'request', transition: 1, status: 'on' }, {}]]);
  // The default must not replace 0 or false.
  await report('a', { status: 0 });
  expect(control.last[0]).toBe(0);
  // The setter keeps its identity when the value changes, so it doesn't invalidate memoized
  // components or effects that depend on it.
  expect(control.last[1]).toBe(setValue);
});

test('a report of an equal value causes no render', async () => {
  const reader = draw(() => useDeviceStateSelector('a', BrightnessTraitId));
  await report('a', { brightness: { percentage: 50 } });
  // Copies the number, while `reader.times` goes on counting.
  const { times } = reader;
  // The brightness is a new object with equal content, and another property changes too. Neither
  // may cause a render.
  await report('a', { brightness: { percentage: 50 }, status: 'on' });
  expect([reader.last, reader.times]).toEqual([{ percentage: 50 }, times]);
});

test('options of a single write override the control’s, and nothing is sent without a device', async () => {
  const options = { transitionTime: 1, isOptimisticOnly: true };
  const setters = draw(() => [
    useDeviceStateSetter('a', StatusTraitId, options),
    useDeviceStateSetter(undefined, StatusTraitId),
  ]);
  // The two sets of options are merged: `transitionTime` changes from 1 to 2, while
  // `isOptimisticOnly` is kept from the hook.
  await setters.last[0]!('on', undefined, { transitionTime: 2 });
  // The setter without a device resolves to undefined instead of rejecting. The single call
  // expected below shows that it sent nothing.
  expect(await setters.last[1]!('on')).toBeUndefined();
  expect(send.mock.calls).toEqual([
    [
      { type: 'request', status: 'on' },
      { transitionTime: 2, isOptimisticOnly: true },
    ],
  ]);
});

test('returns the mode of a lamp, and its scenes', async () => {
  const mode = draw(() => useDeviceMode('a')[0]);
  const modes = [mode.last];
  // The last two states differ only in `active_scene`: for the same mode `cmd`, 117 yields "scene"
  // and 999 yields "cmd". The first expected mode, "cct", is that of a lamp that has reported
  // nothing.
  for (const state of [
    { mode: 'rgb' },
    { mode: 'cmd', active_scene: '117' },
    { mode: 'cmd', active_scene: '999' },
  ]) {
    await report('a', state);
    modes.push(mode.last);
  }
  expect(modes).toEqual(['cct', 'rgb', 'scene', 'cmd']);

  const scenes = draw(() => [useScenes('cwww').length, useScenesColor('100'), useScenesColor(0)]);
  expect(scenes.last).toEqual([5, '#FFA758', undefined]);
});

test('a group shows the value that its connected members share, and sets it for all', async () => {
  const group = draw(() => useDeviceGroupState('g', BrightnessTraitId, 'default'));
  expect(group.last[0]).toBe('default');
  await report('a', { brightness: { percentage: 50 } });
  await report('b', { brightness: { percentage: 50 } });
  expect(group.last[0]).toEqual({ percentage: 50 });
  // With 50 and 70 the members disagree, so the group falls back to the default instead of picking
  // one of them.
  await report('b', { brightness: { percentage: 70 } });
  expect(group.last[0]).toBe('default');
  const away = { localDeviceId: 'a', type: 'local', status: 'unreachable' } as const;
  // Without `a`, only `b` counts. Its 70 becomes the shared value, and the list of members shrinks
  // to one.
  await changeAndDraw(() => useConnectionStore.getState().setConnection(away));
  expect([group.last[0], group.last[2].length]).toEqual([{ percentage: 70 }, 1]);
  // Not awaited, so the message must reach `send` before the setter returns. Only `b` gets it,
  // hence a single call.
  group.last[1]('x');
  expect(send.mock.calls).toEqual([[{ type: 'request', brightness: 'x' }, {}]]);

  const scene = draw(() => useDeviceGroupState('g', ActiveSceneTraitId)[3]);
  expect(scene.last).toBe('active_scene');
});

test('group commands are only sent to members at home by default', async () => {
  const far = { localDeviceId: 'a', type: 'cloud', status: 'offline' } as const;
  useConnectionStore.getState().setConnection(far);
  useConnectionStore.getState().setConnection({ ...far, localDeviceId: 'b' });
  // The second argument, `false`, lifts the limit to members at home. With both devices connected
  // through the cloud, the outcomes have 0 and 2 entries.
  const commands = draw(() => [useCommandGroupState('g'), useCommandGroupState('g', false)]);
  const outcomes = commands.last.map(({ sendGroupCommand }) =>
    sendGroupCommand('routine', { action: 'list' }),
  );
  expect((await Promise.all(outcomes)).map((list) => list.length)).toEqual([0, 2]);
});
