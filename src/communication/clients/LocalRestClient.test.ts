import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { accountSlice } from '#/core/account/accountSlice';
import { logger } from '#/core/logging/logger';
import { onTrace } from '#/core/logging/trace';
import { RequestFailure } from '#/core/requests/request';
import { dispatch } from '#/core/store/storeAccess';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { deviceActions, devicesSlice } from '#/devices/devicesSlice';
import { createVacuum, createWhiteLamp } from '#/devices/testing/deviceRecords';
import { connectOverRest, ipAddress, noAnswer } from './testing/connectOverRest';

const NOW = 1000;
const lamp = createWhiteLamp('lamp', { cloudDeviceId: 'cloud-lamp', accessToken: 'the-token' });
const vacuum = createVacuum('vacuum', { cloudDeviceId: 'cloud-vacuum', accessToken: 'the-token' });
const switchOn = { type: 'request', status: 'on' };
const pong = { type: 'pong' };

beforeEach(() => {
  vi.useFakeTimers({ now: NOW });
  createTestStore([accountSlice, devicesSlice]);
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

describe('a new state', () => {
  it('is shown at once, then sent to the device, whose answer is shown as well', async () => {
    const { client, device, shownStates } = connectOverRest(lamp, {
      write: { type: 'status', brightness: 5 },
    });

    const sent = client.send(switchOn);
    expect(shownStates()).toEqual([{ ...switchOn, ts: NOW }]);
    expect(client.getLatestSendCommandTimeStamp()).toBe(NOW);

    await sent;
    const message = { ...switchOn, ts: NOW };
    expect(device.write.mock.calls).toEqual([
      [{ device: lamp, ipAddress, message, options: { path: 'default' } }],
    ]);
    expect(shownStates()[1]).toEqual({ type: 'status', brightness: 5 });
  });

  it.each([
    ['gets the action that a vacuum needs', { message: switchOn, sentAction: 'set' }],
    ['keeps an action of its own', { message: { ...switchOn, action: 'reset' }, sentAction: 'reset' }],
  ])('%s', async (_, { message, sentAction }) => {
    const { client, device } = connectOverRest(vacuum, { write: {} });

    await client.send(message);

    expect(device.write.mock.lastCall).toMatchObject([
      { message: { ...switchOn, ts: NOW, action: sentAction } },
    ]);
  });
});

describe('a message that gets no answer', () => {
  it('goes through the cloud, while the link stays open if the device answers a ping', async () => {
    const { client, cloud, shownStates, onDisconnect, onConnectionStatusResponse } = connectOverRest(vacuum, {
      ping: pong,
      readState: { status: 'off' },
    });

    await client.send(switchOn);
    await vi.advanceTimersByTimeAsync(0);

    const payload = { ...switchOn, ts: NOW, action: 'set' };
    expect(cloud.setDeviceState.mock.calls).toEqual([['cloud-vacuum', { payload }]]);
    expect(shownStates().at(-1)).toEqual({ status: 'off' });
    expect(onConnectionStatusResponse.mock.calls).toEqual([[client, true]]);
    expect(onDisconnect).not.toHaveBeenCalled();
  });

  it.each([
    ['a new state', switchOn],
    ['a routine command', { type: 'routine', action: 'list' }],
  ])('ends the link if the device doesn’t answer a ping either (%s)', async (_, message) => {
    const { client, onDisconnect } = connectOverRest(lamp);

    await client.send(message);

    expect(onDisconnect).toHaveBeenCalledOnce();
  });

  it('is followed by no ping if its failure may be ignored', async () => {
    const { client, cloud, device } = connectOverRest(lamp);

    await client.send(switchOn, { disableOnErrorDisconnection: true });

    expect(cloud.setDeviceState).toHaveBeenCalledOnce();
    expect(device.ping).not.toHaveBeenCalled();
  });

  it('reports the error that the device returns through the cloud', async () => {
    const { client, cloud } = connectOverRest(lamp);
    const onError = vi.fn();
    client.onError(onError);

    await client.send({ type: 'routine', action: 'list' });

    expect(cloud.sendCommand.mock.calls).toEqual([
      ['cloud-lamp', { type: 'routine', action: 'list', ts: NOW }],
    ]);
    expect(onError.mock.calls).toEqual([['full']]);
  });
});

describe('a state that the device refuses', () => {
  it('is replaced by the real state, here and on the other phones', async () => {
    const { client, shownStates, published } = connectOverRest(lamp, {
      write: { type: 'error' },
      readState: { status: 'off', brightness: 5 },
    });

    await client.send(switchOn);
    expect(shownStates().at(-1)).toEqual({ status: 'off', brightness: 5 });

    await client.request();
    expect(published).toMatchObject([
      { deviceState: [{ deviceId: 'lamp', state: switchOn }] },
      { deviceState: [{ deviceId: 'lamp', state: { type: 'status', status: 'off' } }] },
    ]);
  });

  it('is corrected on the other phones, and again when it has been sent once more with success', async () => {
    const { client, device, publishedStates } = connectOverRest(vacuum, {
      write: { type: 'status', cleaning: 'off' },
      readState: { cleaning: 'on' },
    });
    device.write.mockResolvedValueOnce({ type: 'error' });

    await client.send({ type: 'request', cleaning: 'off' });
    await vi.advanceTimersByTimeAsync(5000);

    expect(publishedStates()).toMatchObject([{ cleaning: 'off' }, { cleaning: 'on' }, { cleaning: 'off' }]);
  });
});

describe('a released client', () => {
  it.each([
    ['answers', { ping: pong }],
    ['doesn’t answer', {}],
  ])('does not report that the device %s', async (_, answers) => {
    const { client, onDisconnect, onConnectionStatusResponse } = connectOverRest(lamp, answers);

    const ping = client.ping();
    client.release();
    await ping;

    expect(onDisconnect).not.toHaveBeenCalled();
    expect(onConnectionStatusResponse).not.toHaveBeenCalled();
  });
});

describe('a routine command', () => {
  it.each([
    { answer: { type: 'success' }, reported: ['success'] },
    { answer: { type: 'routine_list', routines: [], error: [] }, reported: ['success'] },
    { answer: { type: 'routine_list', error: ['full'] }, reported: ['error'] },
    { answer: { type: 'error', error: 'full' }, reported: ['error'] },
    { answer: { type: 'error' }, reported: [] },
  ])('reports its outcome: %j', async ({ answer, reported }) => {
    const { client } = connectOverRest(lamp, { sendCommand: answer });
    const outcomes: string[] = [];
    client.onSuccess(() => outcomes.push('success'));
    client.onError(() => outcomes.push('error'));

    await client.send({ type: 'routine', action: 'put' });

    expect(outcomes).toEqual(reported);
  });

  it('is settled only by its own answer, not by a late one to the previous command', async () => {
    const { client, device } = connectOverRest(lamp, { write: { type: 'success' } });
    let answerPrevious = (_answer: object) => {};
    device.sendCommand.mockReturnValue(new Promise((resolve) => (answerPrevious = resolve)));
    const previous = client.send({ type: 'routine', action: 'put' });
    const onSuccess = vi.fn();
    client.onSuccess(onSuccess);

    await client.send(switchOn);
    answerPrevious({ type: 'success' });
    await previous;
    expect(onSuccess).not.toHaveBeenCalled();

    await client.send({ type: 'geo', timezone: 'CET-1' });
    expect(onSuccess).toHaveBeenCalledOnce();
  });

  it('does not start a stored scene if the lamp was switched off in the meantime', async () => {
    const { client, device } = connectOverRest(lamp, { write: {}, sendCommand: { type: 'success' } });
    const onError = vi.fn();
    await client.send({ type: 'routine', id: '0', action: 'put', scene: '117' });
    await client.send({ type: 'request', status: 'off' });
    client.onError(onError);

    await client.send({ type: 'routine', id: '0', action: 'start' });

    expect(device.sendCommand).toHaveBeenCalledOnce(); // only to store the scene
    expect(onError).toHaveBeenCalledOnce();
  });
});

describe('a firmware update', () => {
  it('stops all pings for two minutes if the device has accepted it', async () => {
    const { client, device, onDisconnect } = connectOverRest(lamp, { update: { data: { type: 'success' } } });
    const pingBefore = client.ping();
    expect(await client.updateFW('http://image')).toEqual({ updateState: 'INSTALLED' });
    await pingBefore;
    expect(onDisconnect).not.toHaveBeenCalled();
    device.ping.mockClear();

    await client.request(); // fails, but leads to no ping
    vi.setSystemTime(NOW + 119_999);
    await client.ping();
    expect(device.ping).not.toHaveBeenCalled();

    vi.setSystemTime(NOW + 120_000);
    await client.ping();
    expect(onDisconnect).toHaveBeenCalledOnce();
  });

  it.each([
    ['the device refuses it', { data: { type: 'error' } }],
    ['the device doesn’t answer', { error: noAnswer }],
  ])('fails if %s, which is then pinged as before', async (_, update) => {
    const { client, onDisconnect } = connectOverRest(lamp, {
      update,
      readVersion: { data: { app_ver: 'V1' } },
    });

    expect(await client.updateFW('http://image')).toEqual({ updateState: 'ERROR' });

    await client.ping();
    expect(onDisconnect).toHaveBeenCalledOnce();
  });

  it('succeeds without an answer if the device runs the new version', async () => {
    dispatch(deviceActions.addDevice({ ...lamp, firmwareUpdateTargetVersion: 'V2' }));
    const { client } = connectOverRest(lamp, {
      update: { error: noAnswer },
      readVersion: { data: { app_ver: 'v2' } },
    });

    expect(await client.updateFW('http://image')).toEqual({ updateState: 'INSTALLED' });
  });
});

describe('a path of the device’s own', () => {
  const httpRequestConfig = { path: 'device/settings', method: 'POST' } as const;

  it('can be written, which shows the new values and the answer', async () => {
    const { client, shownStates } = connectOverRest(lamp, { write: { pump: 2 } });

    expect(await client.send({ pump: 1 }, { httpRequestConfig })).toEqual({ pump: 2 });

    expect(shownStates()).toEqual([{ pump: 1 }, { pump: 2 }]);
  });

  it('can be written without showing anything', async () => {
    const { client, shownStates } = connectOverRest(lamp, { write: { pump: 2 } });

    expect(await client.send({ pump: 1 }, { httpRequestConfig, ignoreStateSetterFlag: true })).toEqual({
      pump: 2,
    });

    expect(shownStates()).toEqual([]);
  });

  it('can be read, which shows the answer', async () => {
    const { client, shownStates } = connectOverRest(lamp, { readPath: { light: 1 } });

    expect(await client.readDataFromSpecificEndpoint(httpRequestConfig)).toEqual({ light: 1 });

    expect(shownStates()).toEqual([{ light: 1 }]);
  });

  it('rejects if the device doesn’t answer', async () => {
    const { client } = connectOverRest(lamp);

    await expect(client.readDataFromSpecificEndpoint(httpRequestConfig)).rejects.toBe(noAnswer);
  });
});

it('sends nothing without an address', async () => {
  const { client, device, cloud } = connectOverRest(lamp, {}, { ipAddress: undefined });

  await Promise.all([client.send(switchOn), client.request(), client.ping()]);

  expect(await client.getSystemInfoLegacy()).toEqual({ error: 'Ip address missing' });
  for (const request of Object.values(device)) expect(request).not.toHaveBeenCalled();
  expect(cloud.setDeviceState).not.toHaveBeenCalled();
});

it('logs failed requests without the token that their address, headers or body may contain', async () => {
  const lines: unknown[] = [];
  for (const level of ['log', 'error', 'warn'] as const)
    vi.spyOn(logger, level).mockImplementation((...line) => void lines.push(line));
  const stopTracing = onTrace((...trace) => lines.push(trace));
  const failure = Promise.reject(
    new RequestFailure('Refused', `${noAnswer.url}?the-token`, {
      status: 500,
      headers: { echo: 'the-token' },
      data: { echo: 'the-token' },
    }),
  );
  const { client } = connectOverRest(lamp, { readState: failure, sendCommand: failure, ping: failure });

  await client.request();
  await client.send({ type: 'routine' });
  stopTracing();

  const log = JSON.stringify(lines);
  expect(log).toContain('"message":"Refused","status":500,"path":"/api/v1/system/command"');
  expect(log).not.toContain('the-token');
});
