import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { accountActions, accountSlice } from '#/core/account/accountSlice';
import { onTrace } from '#/core/logging/trace';
import { RequestFailure } from '#/core/requests/request';
import { dispatch } from '#/core/store/storeAccess';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { type DeviceRecord, deviceActions, devicesSlice } from '#/devices/devicesSlice';
import { CloudClient } from './CloudClient';
import type { ClientEvent } from './clientEvents';
import { ClientVariants } from './clientOptions';
import type { CloudDeviceApi } from './cloudDeviceApi';

const lamp: DeviceRecord = {
  localDeviceId: 'lamp',
  cloudDeviceId: 'cloud-lamp',
  productId: '@tovra.lighting.cw-ww.gu10',
  hardwareRevision: '2',
};
const vacuum = { ...lamp, productId: '@tovra.cleaning.zr2' };
const refused = new RequestFailure('Request failed with status code 404', 'http://cloud/device/x/state');

/** Creates a client with a simulated cloud. Requests that have no entry in `answers` fail. */
function link(answers: Partial<Record<keyof CloudDeviceApi, unknown>>, device = lamp) {
  const plain = (name: keyof CloudDeviceApi) =>
    vi.fn(async (..._: unknown[]) => {
      if (name in answers) return answers[name];
      throw refused;
    });
  const record = (name: keyof CloudDeviceApi) =>
    vi.fn(async (..._: unknown[]) => (name in answers ? { data: answers[name] } : { error: refused }));
  const api = {
    setDeviceState: plain('setDeviceState'),
    sendCommand: plain('sendCommand'),
    sendRestCommand: plain('sendRestCommand'),
    getDeviceState: record('getDeviceState'),
    getDevicePing: record('getDevicePing'),
    getDeviceInfo: record('getDeviceInfo'),
    updateFW: record('updateFW'),
  };
  const events: ClientEvent[] = [];
  const emit = vi.fn();
  // As in the app, a client is released after it has disconnected.
  const onDisconnect = vi.fn((..._: unknown[]) => client.release());
  const onConnectionStatusResponse = vi.fn();
  const client: CloudClient = new CloudClient({
    variant: ClientVariants.CLOUD,
    device,
    nativeClient: api as unknown as CloudDeviceApi,
    wsClient: { emit },
    onDisconnect,
    onConnectionStatusResponse,
    storeDispatcher: (event) => events.push(event),
  });
  const states = () => events.flatMap(({ payload }) => ('state' in payload ? payload.state : []));
  return { client, api, emit, onDisconnect, onConnectionStatusResponse, states };
}

beforeEach(() => {
  createTestStore([accountSlice, devicesSlice]);
  dispatch(accountActions.updateProfile({ smoId: 's' }));
  dispatch(deviceActions.addDevice(lamp));
});
afterEach(() => void vi.useRealTimers());

describe('a state write', () => {
  it.each([
    ['a lamp', lamp, { brightness: 5 }],
    ['the vacuum', vacuum, { brightness: 5, action: 'set' }],
  ])('is shown at once, and sent in the format of %s', async (_, device, payload) => {
    const { client, api, emit, states } = link({ setDeviceState: {} }, device);
    await client.send({ brightness: 5 }, { transitionTime: 100 });
    expect(api.setDeviceState).toHaveBeenCalledWith('cloud-lamp', { payload });
    expect(states()).toEqual([{ brightness: 5 }]);
    expect(emit).toHaveBeenCalledWith('publishState', {
      customerId: 's',
      deviceState: [{ deviceId: 'lamp', state: { brightness: 5 } }],
    });
  });

  it.each([
    ['ends the link if the device is offline', { msg: 'device is probably offline' }, 1, []],
    ['ends the link if the device is not connected', { connected: false }, 1, []],
    ['shows an error and the real state', { error: 'too hot' }, 0, [{ error: 'too hot' }, { status: 'off' }]],
    ['accepts an empty answer', '', 0, []],
  ])('%s', async (_, answer, disconnects, errors) => {
    const { client, api, emit, onDisconnect, states } = link({
      setDeviceState: answer,
      getDeviceState: { status: 'off' },
    });
    await client.send({ status: 'on' });
    const published = emit.mock.calls.map(([, { deviceState }]) => deviceState[0].state);
    const correction = errors.length > 0 ? [{ type: 'status', status: 'off', ts: expect.any(Number) }] : [];
    expect(published).toEqual([{ status: 'on' }, ...correction]);
    expect(onDisconnect).toHaveBeenCalledTimes(disconnects);
    expect(states().slice(1)).toEqual(errors);
    expect(api.getDevicePing).not.toHaveBeenCalled();
  });

  it('that fails requests the real state, or ends the link if the device does not answer', async () => {
    const there = link({ getDevicePing: { type: 'pong' }, getDeviceState: { status: 'off' } });
    await there.client.send({ status: 'on' });
    expect(there.states()).toEqual([{ status: 'on' }, { status: 'off' }]);
    expect(there.onDisconnect).not.toHaveBeenCalled();
    expect(there.onConnectionStatusResponse).toHaveBeenCalledWith(there.client, true);

    const away = link({});
    await away.client.send({ status: 'on' });
    expect(away.onDisconnect).toHaveBeenCalledOnce();

    const lost = link({ getDevicePing: { msg: 'device is probably offline' } });
    await lost.client.send({ status: 'on' });
    expect(lost.onDisconnect).toHaveBeenCalledOnce();

    dispatch(deviceActions.updateDevice({ ...lamp, updateState: 'INSTALLING' }));
    const installing = link({});
    await installing.client.send({ status: 'on' });
    expect(installing.api.getDevicePing).not.toHaveBeenCalled();
  });
});

describe('a routine command', () => {
  const command = { type: 'routine', action: 'put', id: '7' };
  it.each([
    [{ type: 'success' }, ['done']],
    [{ type: 'routine_list', routines: [] }, ['done']],
    [{ type: 'error', error: 'NO_SLOT' }, ['NO_SLOT']],
    [{ error: ['NO_SLOT'] }, [['NO_SLOT']]],
  ])('answered with %j reports its outcome', async (answer, ends) => {
    const { client } = link({ sendCommand: answer });
    const outcomes: unknown[] = [];
    client.onSuccess(() => outcomes.push('done'));
    client.onError((error) => outcomes.push(error));
    await client.send(command);
    expect(outcomes).toEqual(ends);
  });

  it('without an answer pings the device', async () => {
    const { client, api } = link({
      sendCommand: undefined,
      getDevicePing: { type: 'pong' },
      getDeviceState: {},
    });
    await client.send(command);
    expect(api.getDevicePing).toHaveBeenCalledOnce();
  });
});

it.each([
  ['3', { getDeviceInfo: { app_ver: 'v1.2.0.0' } }, 'INSTALLED'],
  ['2', { getDeviceInfo: { app_ver: 'v1.2.0.0' }, getDeviceState: { fwversion: 'V1.1.0.0' } }, 'ERROR'],
  ['3', { getDeviceInfo: {}, getDeviceState: { fwversion: 'V1.2.0.0' } }, 'INSTALLED'],
  ['3', {}, 'ERROR'],
])(
  'reads the version of a device with hardware revision %s a minute after an update: %j',
  async (hardwareRevision, answers, updateState) => {
    vi.useFakeTimers();
    dispatch(deviceActions.updateDevice({ ...lamp, firmwareUpdateTargetVersion: 'V1.2.0.0' }));
    const { client, api } = link(answers, { ...lamp, hardwareRevision });
    const outcome = client.updateFW('http://phone/image');
    await vi.advanceTimersByTimeAsync(59_999);
    expect(api.getDeviceInfo).not.toHaveBeenCalled();
    await vi.advanceTimersByTimeAsync(1);
    expect(await outcome).toEqual({ updateState });
  },
);

it.each([
  ['at once if the cloud refuses it', 403, 0],
  ['a minute after a gateway timeout', 504, 60_000],
])('reports a failed update %s', async (_, status, after) => {
  vi.useFakeTimers();
  const { client, api } = link({});
  const error = new RequestFailure('', 'http://cloud/x', { status, headers: {}, data: '' });
  api.updateFW.mockResolvedValue({ error });
  const start = Date.now();
  const end = client.updateFW('http://phone/image').then((outcome) => [outcome, Date.now() - start]);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(await end).toEqual([{ updateState: 'ERROR' }, after]);
});

it('does nothing for a device that is not registered', async () => {
  const { client, api } = link({}, { ...lamp, cloudDeviceId: undefined });
  const traces: string[] = [];
  const stop = onTrace((_, { title }) => traces.push(title));
  await client.send({ status: 'on' });
  await client.request();
  await client.ping();
  expect(await client.updateFW('x')).toEqual({ updateState: 'ERROR' });
  stop();
  for (const call of Object.values(api)) expect(call).not.toHaveBeenCalled();
  expect(traces).toEqual([]);
});
