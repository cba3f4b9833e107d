import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { accountSlice } from '#/core/account/accountSlice';
import { logger } from '#/core/logging/logger';
import { onTrace } from '#/core/logging/trace';
import { RequestFailure } from '#/core/requests/request';
import { dispatch } from '#/core/store/storeAccess';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { deviceActions, devicesSlice } from '#/devices/devicesSlice';
import type { ClientEvent } from './clientEvents';
import { ClientVariants, type LocalRestClientOptions } from './clientOptions';
import { LocalRestClient } from './LocalRestClient';
import type { LocalRestApi } from './localRestApi';

const ipAddress = '127.0.20.3';
const lamp = {
  localDeviceId: 'lamp',
  cloudDeviceId: 'c',
  productId: '@tovra.lighting.cw-ww.gu10',
  accessToken: 'the-token',
};
const vacuum = { ...lamp, productId: '@tovra.cleaning.zr2' };
const failure = new RequestFailure('Network Error', `http://${ipAddress}:3333/api/v1/system/command`);

/** Creates a client with a simulated device. Requests that have no entry in `answers` fail. */
function link(
  answers: Partial<Record<keyof LocalRestApi, unknown>> = {},
  options: Partial<LocalRestClientOptions> = {},
) {
  const answer = (name: keyof LocalRestApi) =>
    vi.fn(async (..._request: unknown[]) => {
      if (name in answers) return answers[name];
      throw failure;
    });
  const api = {
    getDeviceStateLocal: answer('getDeviceStateLocal'),
    getDeviceSystemInfoLegacy: answer('getDeviceSystemInfoLegacy'),
    getDevicePingLocal: answer('getDevicePingLocal'),
    updateFirmwareViaREST: answer('updateFirmwareViaREST'),
    sendCommandLocal: answer('sendCommandLocal'),
    sendCommandToDedicatedEndpoint: answer('sendCommandToDedicatedEndpoint'),
    readDataFromDedicatedEndpoint: answer('readDataFromDedicatedEndpoint'),
  };
  const events: ClientEvent[] = [];
  const published: unknown[] = [];
  // As in the app, a client is released after it has disconnected.
  const onDisconnect = vi.fn((..._: unknown[]) => client.release());
  const onConnectionStatusResponse = vi.fn();
  const cloud = {
    sendCommand: vi.fn(async () => ({ type: 'error', error: 'full' })),
    setDeviceState: vi.fn(async () => {}),
  };
  const client: LocalRestClient = new LocalRestClient({
    variant: ClientVariants.LOCAL_REST,
    device: lamp,
    nativeClient: api as unknown as LocalRestApi,
    wsClient: { emit: (_event, payload) => published.push(payload) },
    onDisconnect,
    onConnectionStatusResponse,
    storeDispatcher: (event) => events.push(event),
    fallBackApi: cloud,
    ipAddress,
    ...options,
  });
  return {
    client,
    api,
    cloud,
    onDisconnect,
    onConnectionStatusResponse,
    published,
    states: () => events.flatMap(({ payload }) => ('state' in payload ? payload.state : [])),
  };
}

beforeEach(() => {
  vi.useFakeTimers({ now: 1000 });
  createTestStore([accountSlice, devicesSlice]);
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const switchOn = { type: 'request', status: 'on' };

it.each([
  [lamp, switchOn, {}],
  [vacuum, switchOn, { action: 'set' }],
  [vacuum, { ...switchOn, action: 'reset' }, { action: 'reset' }],
])('writes a state, with an action if necessary', async (device, message, extra) => {
  const { client, api, states } = link(
    { sendCommandToDedicatedEndpoint: { type: 'status', brightness: 5 } },
    { device },
  );
  const sending = client.send(message);
  expect(states()).toEqual([{ ...message, ts: 1000 }]);
  expect(client.getLatestSendCommandTimeStamp()).toBe(1000);
  await sending;
  expect(api.sendCommandToDedicatedEndpoint.mock.calls).toEqual([
    [{ device, ipAddress, message: { ...message, ts: 1000, ...extra }, options: { path: 'default' } }],
  ]);
  expect(states()[1]).toEqual({ type: 'status', brightness: 5 });
});

it('resends failed messages through the cloud, and ends the link only after a ping', async () => {
  const pong = { getDevicePingLocal: { type: 'pong' } };
  const payload = { ...switchOn, ts: 1000, action: 'set' };
  const alive = link({ ...pong, getDeviceStateLocal: { status: 'off' } }, { device: vacuum });
  await alive.client.send(switchOn);
  await vi.advanceTimersByTimeAsync(0);
  expect(alive.states().at(-1)).toEqual({ status: 'off' });
  expect(alive.cloud.setDeviceState.mock.calls).toEqual([['c', { payload }]]);
  expect(alive.onConnectionStatusResponse.mock.calls).toEqual([[alive.client, true]]);
  expect(alive.onDisconnect).not.toHaveBeenCalled();

  const gone = link();
  const refused = vi.fn();
  gone.client.onError(refused);
  await gone.client.send({ type: 'routine', action: 'list' });
  expect(gone.cloud.sendCommand.mock.calls).toEqual([['c', { type: 'routine', action: 'list', ts: 1000 }]]);
  expect(gone.onDisconnect).toHaveBeenCalledOnce();
  expect(refused.mock.calls).toEqual([['full']]);

  const patient = link();
  await patient.client.send(switchOn, { disableOnErrorDisconnection: true });
  expect(patient.cloud.setDeviceState).toHaveBeenCalledOnce();
  expect(patient.api.getDevicePingLocal).not.toHaveBeenCalled();
});

it('shows the real state if the device refuses a new one, and corrects the other phones', async () => {
  const answers = {
    sendCommandToDedicatedEndpoint: { type: 'error' },
    getDeviceStateLocal: { status: 'off', brightness: 5 },
  };
  const { client, states, published } = link(answers);
  await client.send(switchOn);
  expect(states().at(-1)).toEqual({ status: 'off', brightness: 5 });
  await client.request();
  const messageWith = (state: object) => ({ deviceState: [{ deviceId: 'lamp', state }] });
  expect(published).toMatchObject([messageWith(switchOn), messageWith({ type: 'status', status: 'off' })]);
});

it('keeps the other phones up to date while a refused stop is sent again', async () => {
  const answers = {
    sendCommandToDedicatedEndpoint: { type: 'status', cleaning: 'off' },
    getDeviceStateLocal: { cleaning: 'on' },
  };
  const { client, api, published } = link(answers, { device: vacuum });
  api.sendCommandToDedicatedEndpoint.mockResolvedValueOnce({ type: 'error' });
  await client.send({ type: 'request', cleaning: 'off' });
  await vi.advanceTimersByTimeAsync(5000);
  expect(published).toMatchObject(
    ['off', 'on', 'off'].map((cleaning) => ({ deviceState: [{ state: { cleaning } }] })),
  );
});

it('reports nothing after it has been released', async () => {
  const { client, onDisconnect, onConnectionStatusResponse } = link();
  const late = client.ping();
  client.release();
  await late;
  const answered = link({ getDevicePingLocal: { type: 'pong' } });
  answered.client.release();
  await answered.client.ping();
  expect(onDisconnect).not.toHaveBeenCalled();
  expect(onConnectionStatusResponse).not.toHaveBeenCalled();
  expect(answered.onConnectionStatusResponse).not.toHaveBeenCalled();
});

it.each([
  [{ type: 'success' }, 'success'],
  [{ type: 'routine_list', routines: [], error: [] }, 'success'],
  [{ type: 'routine_list', error: ['full'] }, 'error'],
  [{ type: 'error', error: 'full' }, 'error'],
  [{ type: 'error' }, 'nothing'],
])('treats the answer %j to a routine command as %s', async (answer, outcome) => {
  const { client } = link({ sendCommandLocal: answer });
  const outcomes: string[] = [];
  client.onSuccess(() => outcomes.push('success'));
  client.onError(() => outcomes.push('error'));
  await client.send({ type: 'routine', action: 'put' });
  expect(outcomes).toEqual(outcome === 'nothing' ? [] : [outcome]);
});

it('settles a command only with its own answer', async () => {
  const success = { type: 'success' };
  const { client, api } = link({ sendCommandToDedicatedEndpoint: success });
  let answer = (_answer: object) => {};
  api.sendCommandLocal.mockReturnValue(new Promise((resolve) => (answer = resolve)));
  const late = client.send({ type: 'routine', action: 'put' });
  const done = vi.fn();
  client.onSuccess(done);
  await client.send(switchOn);
  answer(success);
  await late;
  expect(done).not.toHaveBeenCalled();
  await client.send({ type: 'geo', timezone: 'CET-1' });
  expect(done).toHaveBeenCalledOnce();
});

it('does not start a stored scene if the lamp was switched off since', async () => {
  const { client, api } = link({ sendCommandToDedicatedEndpoint: {}, sendCommandLocal: { type: 'success' } });
  const scene = { type: 'routine', id: '0' };
  const refused = vi.fn();
  await client.send({ ...scene, action: 'put', scene: '117' });
  await client.send({ ...switchOn, status: 'off' });
  client.onError(refused);
  await client.send({ ...scene, action: 'start' });
  expect(api.sendCommandLocal).toHaveBeenCalledOnce();
  expect(refused).toHaveBeenCalledOnce();
});

it('does not ping a device for two minutes after it has accepted an update', async () => {
  const { client, onDisconnect, api } = link({ updateFirmwareViaREST: { data: { type: 'success' } } });
  const pingBefore = client.ping();
  expect(await client.updateFW('http://image')).toEqual({ updateState: 'INSTALLED' });
  await pingBefore;
  expect(onDisconnect).not.toHaveBeenCalled();
  api.getDevicePingLocal.mockClear();
  await client.request();
  vi.setSystemTime(1000 + 119_999);
  await client.ping();
  expect(api.getDevicePingLocal).not.toHaveBeenCalled();
  vi.setSystemTime(1000 + 120_000);
  await client.ping();
  expect(onDisconnect).toHaveBeenCalledOnce();

  for (const outcome of [{ data: { type: 'error' } }, { error: failure }]) {
    const getDeviceSystemInfoLegacy = { data: { app_ver: 'V1' } };
    const refused = link({ updateFirmwareViaREST: outcome, getDeviceSystemInfoLegacy });
    expect(await refused.client.updateFW('http://image')).toEqual({ updateState: 'ERROR' });
    await refused.client.ping();
    expect(refused.onDisconnect).toHaveBeenCalledOnce();
  }
});

it('checks the device’s version before it reports a failed update', async () => {
  dispatch(deviceActions.addDevice({ ...lamp, firmwareUpdateTargetVersion: 'V2' }));
  const getDeviceSystemInfoLegacy = { data: { app_ver: 'v2' } };
  const { client } = link({ updateFirmwareViaREST: { error: failure }, getDeviceSystemInfoLegacy });
  expect(await client.updateFW('http://image')).toEqual({ updateState: 'INSTALLED' });
});

it('reads and writes the device’s own paths, and shows the results unless disabled', async () => {
  const httpRequestConfig = { path: 'device/settings', method: 'POST' } as const;
  const answers = {
    sendCommandToDedicatedEndpoint: { pump: 2 },
    readDataFromDedicatedEndpoint: { light: 1 },
  };
  const { client, states } = link(answers);
  expect(await client.send({ pump: 1 }, { httpRequestConfig, ignoreStateSetterFlag: true })).toEqual({
    pump: 2,
  });
  expect(states()).toEqual([]);
  await client.send({ pump: 1 }, { httpRequestConfig });
  expect(await client.readDataFromSpecificEndpoint(httpRequestConfig)).toEqual({ light: 1 });
  expect(states()).toEqual([{ pump: 1 }, { pump: 2 }, { light: 1 }]);
  await expect(link().client.readDataFromSpecificEndpoint(httpRequestConfig)).rejects.toBe(failure);
});

it('does nothing without an address', async () => {
  const { client, api, cloud } = link({}, { ipAddress: undefined });
  await Promise.all([client.send(switchOn), client.request(), client.ping()]);
  expect(await client.getSystemInfoLegacy()).toEqual({ error: 'Ip address missing' });
  expect(cloud.setDeviceState).not.toHaveBeenCalled();
  for (const request of Object.values(api)) expect(request).not.toHaveBeenCalled();
});

it('logs failures without their headers and bodies', async () => {
  const lines: unknown[] = [];
  for (const level of ['log', 'error', 'warn'] as const) {
    vi.spyOn(logger, level).mockImplementation((...line) => void lines.push(line));
  }
  const stop = onTrace((...trace) => lines.push(trace));
  const answer = { status: 500, headers: { echo: 'the-token' }, data: { echo: 'the-token' } };
  const refused = Promise.reject(new RequestFailure('Refused', `${failure.url}?the-token`, answer));
  const { client } = link({
    getDeviceStateLocal: refused,
    sendCommandLocal: refused,
    getDevicePingLocal: refused,
  });
  await client.request();
  await client.send({ type: 'routine' });
  stop();
  const text = JSON.stringify(lines);
  expect(text).toContain('"message":"Refused","status":500,"path":"/api/v1/system/command"');
  expect(text).not.toContain('the-token');
});
