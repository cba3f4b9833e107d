import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { onTrace } from '#/core/logging/trace';
import { createRefusal } from '#/core/requests/testing/createRefusal';
import { dispatch } from '#/core/store/storeAccess';
import { deviceActions } from '#/devices/devicesSlice';
import { createWhiteLamp } from '#/devices/testing/records';
import type { CloudDeviceApi } from './cloudDeviceApi';
import { type Answers, connectOverCloud, noAnswer } from './testing/connectOverRequests';

const lamp = createWhiteLamp('lamp', { cloudDeviceId: 'cloud-lamp' });
const pong = { type: 'pong' };
const lampIsOffline = { msg: 'device is probably offline' };

afterEach(() => void vi.useRealTimers());

describe('a new state', () => {
  const emptyAnswer = ''; // some clouds send one after a success

  it('is sent to the cloud', async () => {
    const { client, cloud, requests, linkReports } = connectOverCloud(lamp, { setDeviceState: emptyAnswer });

    await client.send({ status: 'on' });

    expect(cloud.setDeviceState.mock.calls).toEqual([['cloud-lamp', { payload: { status: 'on' } }]]);
    expect(requests).toEqual(['setDeviceState']); // neither a ping nor a request for the real state
    expect(linkReports).toEqual([]);
  });

  it('is shown here and on the other phones', async () => {
    const { client, shownStates, publishedStates } = connectOverCloud(lamp, { setDeviceState: emptyAnswer });

    await client.send({ status: 'on' });

    expect(shownStates()).toEqual([{ status: 'on' }]);
    expect(publishedStates()).toEqual([{ status: 'on' }]);
  });

  it('is replaced on all phones by the real state if the device refuses it', async () => {
    const { client, requests, linkReports, shownStates, publishedStates } = connectOverCloud(lamp, {
      setDeviceState: { error: 'too hot' },
      getDeviceState: { status: 'off' },
    });

    await client.send({ status: 'on' });

    expect(shownStates()).toEqual([{ status: 'on' }, { error: 'too hot' }, { status: 'off' }]);
    const correction = { type: 'status', status: 'off', ts: expect.any(Number) };
    expect(publishedStates()).toEqual([{ status: 'on' }, correction]);
    expect(requests).toEqual(['setDeviceState', 'getDeviceState']);
    expect(linkReports).toEqual([]);
  });

  it.each([
    ['offline', lampIsOffline],
    ['not connected', { connected: false }],
  ])(
    'ends the link, without further requests, if the cloud says that the device is %s',
    async (_, answer) => {
      const { client, requests, linkReports, shownStates, publishedStates } = connectOverCloud(lamp, {
        setDeviceState: answer,
      });

      await client.send({ status: 'on' });

      expect(linkReports).toEqual(['the link has ended']);
      expect(requests).toEqual(['setDeviceState']);
      expect(shownStates()).toEqual([{ status: 'on' }]);
      expect(publishedStates()).toEqual([{ status: 'on' }]);
    },
  );
});

describe('a new state to which the cloud sends no answer', () => {
  it('is replaced by the real state if the device answers a ping', async () => {
    const { client, linkReports, shownStates } = connectOverCloud(lamp, {
      setDeviceState: noAnswer,
      getDevicePing: pong,
      getDeviceState: { status: 'off' },
    });

    await client.send({ status: 'on' });

    expect(shownStates()).toEqual([{ status: 'on' }, { status: 'off' }]);
    expect(linkReports).toEqual(['the device answers']);
  });

  it.each([
    ['gets no answer either', noAnswer],
    ['is answered with "offline"', lampIsOffline],
  ])('ends the link if a ping %s', async (_, answer) => {
    const { client, linkReports } = connectOverCloud(lamp, {
      setDeviceState: noAnswer,
      getDevicePing: answer,
    });

    await client.send({ status: 'on' });

    expect(linkReports).toEqual(['the link has ended']);
  });

  it('leads to no ping while the device installs an update', async () => {
    const { client, requests } = connectOverCloud(lamp, {
      setDeviceState: noAnswer,
      getDeviceState: { status: 'off' },
    });
    dispatch(deviceActions.addDevice({ ...lamp, updateState: 'INSTALLING' }));

    await client.send({ status: 'on' });

    expect(requests).toEqual(['setDeviceState', 'getDeviceState']);
  });
});

describe('a command for the device’s routines', () => {
  const storeRoutine = { type: 'routine', action: 'put', id: '7' };

  it.each([
    ['a success', { answer: { type: 'success' }, outcomes: ['success'] }],
    ['a list of routines', { answer: { type: 'routine_list', routines: [] }, outcomes: ['success'] }],
    ['an error', { answer: { type: 'error', error: 'full' }, outcomes: ['full'] }],
    ['errors without a type', { answer: { error: ['full'] }, outcomes: [['full']] }],
  ])('calls the handler for success or errors if the answer is %s', async (_, { answer, outcomes }) => {
    const { client } = connectOverCloud(lamp, { sendCommand: answer });
    const reported: unknown[] = [];
    client.onSuccess(() => reported.push('success'));
    client.onError((error) => reported.push(error));

    await client.send(storeRoutine);

    expect(reported).toEqual(outcomes);
  });

  it('leads to a ping if the cloud returns no answer from the device', async () => {
    const { client, cloud } = connectOverCloud(lamp, {
      sendCommand: '',
      getDevicePing: pong,
      getDeviceState: {},
    });

    await client.send(storeRoutine);

    expect(cloud.getDevicePing).toHaveBeenCalledOnce();
  });
});

describe('a firmware update', () => {
  const IMAGE = 'http://phone/image';
  const olderLamp = { ...lamp, hardwareRevision: '2' };
  const newerLamp = { ...lamp, hardwareRevision: '3' };

  beforeEach(() => void vi.useFakeTimers());

  const gatewayTimeout = createRefusal(504);
  const oldVersion = { fwversion: 'V1.1.0.0' };
  const newVersion = { fwversion: 'V1.2.0.0' };

  // Newer lamps report their version in their system information, older ones only in their state. `lamp` has no hardware
  // revision, and so counts as an older one.
  it.each<[string, { device: typeof lamp; updateState: string } & Answers<CloudDeviceApi>]>([
    [
      'has succeeded if a newer lamp’s system information contains the new version',
      { device: newerLamp, getDeviceInfo: { app_ver: 'v1.2.0.0' }, updateState: 'INSTALLED' },
    ],
    [
      'has succeeded if a newer lamp’s state contains the new version, and its system information none',
      { device: newerLamp, getDeviceInfo: {}, getDeviceState: newVersion, updateState: 'INSTALLED' },
    ],
    [
      'has failed if an older lamp’s state contains the old version',
      { device: olderLamp, getDeviceState: oldVersion, updateState: 'ERROR' },
    ],
    [
      'has failed if the version can’t be read',
      { device: newerLamp, getDeviceInfo: noAnswer, getDeviceState: noAnswer, updateState: 'ERROR' },
    ],
    [
      'can succeed even if the cloud never answered',
      { device: lamp, updateFW: noAnswer, getDeviceState: newVersion, updateState: 'INSTALLED' },
    ],
    [
      'can succeed even if the cloud has only answered with a timeout of its gateway',
      { device: lamp, updateFW: gatewayTimeout, getDeviceState: newVersion, updateState: 'INSTALLED' },
    ],
    [
      'has failed if the cloud’s gateway times out, and the version can’t be read',
      { device: lamp, updateFW: gatewayTimeout, getDeviceState: noAnswer, updateState: 'ERROR' },
    ],
  ])('%s', async (_, { device, updateState, ...answers }) => {
    const { client, requests } = connectOverCloud(device, { updateFW: {}, ...answers });
    dispatch(deviceActions.addDevice({ ...lamp, firmwareUpdateTargetVersion: 'V1.2.0.0' }));
    const onEnd = vi.fn();
    void client.updateFW(IMAGE).then(onEnd);

    // The lamp needs time to install the update, so the app waits for a minute before it reads the lamp's version.
    await vi.advanceTimersByTimeAsync(59_999);
    expect(requests).toEqual(['updateFW']);
    expect(onEnd).not.toHaveBeenCalled();

    await vi.advanceTimersByTimeAsync(1);
    expect(onEnd.mock.calls).toEqual([[{ updateState }]]);
  });

  it('fails at once if the cloud refuses it', async () => {
    const FORBIDDEN = 403;
    const { client } = connectOverCloud(lamp, { updateFW: createRefusal(FORBIDDEN) });

    expect(await client.updateFW(IMAGE)).toEqual({ updateState: 'ERROR' });
  });
});

it('nothing is sent or logged if the device had no cloud id when the client was created', async () => {
  const { client, requests } = connectOverCloud({ ...lamp, cloudDeviceId: undefined });
  dispatch(deviceActions.addDevice(lamp)); // the device has one by now
  const traces: string[] = [];
  const stopTracing = onTrace((_, { title }) => traces.push(title));

  await client.send({ status: 'on' });
  await client.request();
  await client.ping();
  expect(await client.updateFW('http://phone/image')).toEqual({ updateState: 'ERROR' });
  stopTracing();

  expect(requests).toEqual([]);
  expect(traces).toEqual([]);
});
