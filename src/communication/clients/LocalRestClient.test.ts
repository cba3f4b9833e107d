import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { logger } from '#/core/logging/logger';
import { onTrace } from '#/core/logging/trace';
import { RequestFailure } from '#/core/requests/request';
import { createDeferred } from '#/core/testing/createDeferred';
import { createVacuum, createWhiteLamp } from '#/devices/testing/records';
import { connectOverRest, noAnswer } from './testing/connectOverRequests';

// Each test connects a client to a simulated device, and lists the device's answer to each operation.

const NOW = 1000;
const lamp = createWhiteLamp('lamp', { cloudDeviceId: 'cloud-lamp', accessToken: 'the-token' });
const switchOn = { type: 'request', status: 'on' };
const storeRoutine = { type: 'routine', action: 'put', id: '201' };
const pong = { type: 'pong' };

beforeEach(() => void vi.useFakeTimers({ now: NOW }));
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

describe('a new state', () => {
  it('is shown at once, and sent to the device, whose answer is then shown', async () => {
    const answer = { type: 'status', brightness: 5 };
    const { client, device, shownStates } = connectOverRest(lamp, { sendCommandToDedicatedEndpoint: answer });
    const message = { ...switchOn, ts: NOW };

    const sending = client.send(switchOn);
    expect(shownStates()).toEqual([message]);
    expect(client.getLatestSendCommandTimeStamp()).toBe(NOW);

    await sending;
    expect(device.sendCommandToDedicatedEndpoint.mock.calls).toEqual([
      [{ device: lamp, ipAddress: '127.0.20.3', message, options: { path: 'default' } }],
    ]);
    expect(shownStates()).toEqual([message, answer]);
  });
});

describe('a new state that the device refuses', () => {
  it('is replaced by the real state, which the other phones are sent once', async () => {
    const { client, shownStates, publishedStates } = connectOverRest(lamp, {
      sendCommandToDedicatedEndpoint: { type: 'error' },
      getDeviceStateLocal: { status: 'off', brightness: 5 },
    });

    await client.send(switchOn);
    await client.request(); // reads the same state again
    expect(shownStates().at(-1)).toEqual({ status: 'off', brightness: 5 });

    expect(publishedStates()).toMatchObject([switchOn, { type: 'status', status: 'off' }]);
  });

  it('is sent to the other phones again if the device accepts it later', async () => {
    const vacuum = createVacuum('vacuum', { accessToken: 'the-token' });
    const { client, device, publishedStates } = connectOverRest(vacuum, {
      sendCommandToDedicatedEndpoint: { type: 'status', cleaning: 'off' },
      getDeviceStateLocal: { cleaning: 'on' },
    });
    device.sendCommandToDedicatedEndpoint.mockResolvedValueOnce({ type: 'error' }); // refuses the first command
    await client.send({ type: 'request', cleaning: 'off' });
    await vi.advanceTimersByTimeAsync(0);
    expect(publishedStates()).toMatchObject([{ cleaning: 'off' }, { cleaning: 'on' }]);

    await vi.advanceTimersByTimeAsync(1000); // commands that stop a vacuum are repeated after a second
    expect(publishedStates()).toMatchObject([{ cleaning: 'off' }, { cleaning: 'on' }, { cleaning: 'off' }]);
  });
});

describe('a message that the device does not answer', () => {
  it('is sent through the cloud', async () => {
    const { client, fallBackApi } = connectOverRest(lamp, {
      sendCommandToDedicatedEndpoint: noAnswer,
      getDevicePingLocal: noAnswer,
    });

    await client.send(switchOn);

    const payload = { ...switchOn, ts: NOW };
    expect(fallBackApi.setDeviceState.mock.calls).toEqual([['cloud-lamp', { payload }]]);
  });

  it('calls the handler for errors if the device answers the cloud with an error', async () => {
    const { client, fallBackApi } = connectOverRest(lamp, {
      sendCommandLocal: noAnswer,
      getDevicePingLocal: noAnswer,
    });
    fallBackApi.sendCommand.mockResolvedValue({ type: 'error', error: 'full' });
    const onError = vi.fn();
    client.onError(onError);

    await client.send(storeRoutine);

    expect(fallBackApi.sendCommand.mock.calls).toEqual([['cloud-lamp', { ...storeRoutine, ts: NOW }]]);
    expect(onError.mock.calls).toEqual([['full']]);
  });

  it('leaves the link open if the device answers a ping, and shows its real state', async () => {
    const { client, linkReports, shownStates } = connectOverRest(lamp, {
      sendCommandToDedicatedEndpoint: noAnswer,
      getDevicePingLocal: pong,
      getDeviceStateLocal: { status: 'off' },
    });

    await client.send(switchOn);
    await vi.advanceTimersByTimeAsync(0);

    expect(linkReports).toEqual(['the device answers']);
    expect(shownStates().at(-1)).toEqual({ status: 'off' });
  });

  it.each([
    ['a new state', switchOn],
    ['a command for its routines', storeRoutine],
  ])('ends the link if the device doesn’t answer a ping either (%s)', async (_, message) => {
    const { client, linkReports } = connectOverRest(lamp, {
      sendCommandToDedicatedEndpoint: noAnswer,
      sendCommandLocal: noAnswer,
      getDevicePingLocal: noAnswer,
    });

    await client.send(message);

    expect(linkReports).toEqual(['the link has ended']);
  });

  it('leads to no ping if the caller doesn’t mind the failure', async () => {
    const { client, fallBackApi, requests } = connectOverRest(lamp, {
      sendCommandToDedicatedEndpoint: noAnswer,
    });

    await client.send(switchOn, { disableOnErrorDisconnection: true });

    expect(fallBackApi.setDeviceState).toHaveBeenCalledOnce();
    expect(requests).toEqual(['sendCommandToDedicatedEndpoint']);
  });
});

describe('a client that is released during a ping', () => {
  it.each([
    ['answers', pong],
    ['doesn’t answer', noAnswer],
  ])('does not report that the device %s', async (_, answer) => {
    const { client, linkReports } = connectOverRest(lamp, { getDevicePingLocal: answer });

    const ping = client.ping();
    client.release();
    await ping;

    expect(linkReports).toEqual([]);
  });
});

describe('the handlers for success and errors', () => {
  it.each([
    ['a success', { answer: { type: 'success' }, outcomes: ['success'] }],
    ['a list of routines', { answer: { type: 'routine_list', routines: [] }, outcomes: ['success'] }],
    ['an empty list of errors', { answer: { type: 'routine_list', error: [] }, outcomes: ['success'] }],
    ['routines with errors', { answer: { type: 'routine_list', error: ['full'] }, outcomes: [['full']] }],
    ['an error', { answer: { type: 'error', error: 'full' }, outcomes: ['full'] }],
    ['errors without a type', { answer: { error: ['full'] }, outcomes: [['full']] }],
    ['an error that says nothing', { answer: { type: 'error' }, outcomes: [] }],
  ])('are called according to the answer: %s', async (_, { answer, outcomes }) => {
    const { client } = connectOverRest(lamp, { sendCommandLocal: answer });
    const reported: unknown[] = [];
    client.onSuccess(() => reported.push('success'));
    client.onError((error) => reported.push(error));

    await client.send(storeRoutine);

    expect(reported).toEqual(outcomes);
  });

  it('are not called by a late answer to a command from before they were set', async () => {
    const { promise: answer, resolve: answerEarlierCommand } = createDeferred<object>();
    const { client } = connectOverRest(lamp, { sendCommandLocal: answer });
    const earlierCommand = client.send(storeRoutine);
    const onSuccess = vi.fn();
    client.onSuccess(onSuccess);

    answerEarlierCommand({ type: 'success' });
    await earlierCommand;

    expect(onSuccess).not.toHaveBeenCalled();
  });

  it('wait for the answer to a new time zone, but not for the answer to a new state', async () => {
    const { client } = connectOverRest(lamp, { sendCommandToDedicatedEndpoint: { type: 'success' } });
    const onSuccess = vi.fn();
    client.onSuccess(onSuccess);

    await client.send(switchOn);
    expect(onSuccess).not.toHaveBeenCalled();

    await client.send({ type: 'geo', timezone: 'CET-1' });
    expect(onSuccess).toHaveBeenCalledOnce();
  });
});

it('a stored scene is not started if the lamp was switched off in the meantime', async () => {
  const { client, requests } = connectOverRest(lamp, {
    sendCommandToDedicatedEndpoint: {},
    sendCommandLocal: { type: 'success' },
  });
  const onError = vi.fn();
  const sceneSlot = { type: 'routine', id: '0' };
  await client.send({ ...sceneSlot, action: 'put', scene: '117' });
  await client.send({ type: 'request', status: 'off' });
  client.onError(onError);

  await client.send({ ...sceneSlot, action: 'start' });

  expect(requests).toEqual(['sendCommandLocal', 'sendCommandToDedicatedEndpoint']); // nothing was sent for "start"
  expect(onError).toHaveBeenCalledOnce();
});

it('nothing is sent to a device without an address', async () => {
  const { client, requests, fallBackApi } = connectOverRest(lamp, {}, { ipAddress: undefined });

  await Promise.all([client.send(switchOn), client.request(), client.ping()]);

  expect(await client.getSystemInfoLegacy()).toEqual({ error: 'Ip address missing' });
  expect(requests).toEqual([]);
  expect(fallBackApi.setDeviceState).not.toHaveBeenCalled();
});

it('failed requests are logged without the token that their address, headers or body may contain', async () => {
  const lines: unknown[] = [];
  for (const level of ['log', 'error', 'warn'] as const)
    vi.spyOn(logger, level).mockImplementation((...line) => void lines.push(line));
  const stopTracing = onTrace((...trace) => lines.push(trace));
  const url = 'http://127.0.20.3:3333/api/v1/system/command?the-token';
  const failure = new RequestFailure('Refused', url, {
    status: 500,
    headers: { echo: 'the-token' },
    data: { echo: 'the-token' },
  });
  const { client } = connectOverRest(lamp, {
    getDeviceStateLocal: failure,
    sendCommandLocal: failure,
    getDevicePingLocal: failure,
  });

  await client.request();
  await client.send({ type: 'routine' });
  stopTracing();

  const log = JSON.stringify(lines);
  expect(log).toContain('"message":"Refused","status":500,"path":"/api/v1/system/command"');
  expect(log).not.toContain('the-token');
});
