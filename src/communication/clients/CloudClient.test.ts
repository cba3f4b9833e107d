import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { accountActions, accountSlice } from '#/core/account/accountSlice';
import { onTrace } from '#/core/logging/trace';
import { RequestFailure } from '#/core/requests/request';
import { dispatch } from '#/core/store/storeAccess';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { deviceActions, devicesSlice } from '#/devices/devicesSlice';
import { createVacuum, createWhiteLamp } from '#/devices/testing/deviceRecords';
import { connectOverCloud } from './testing/connectOverCloud';

const lamp = createWhiteLamp('lamp', { cloudDeviceId: 'cloud-lamp', hardwareRevision: '2' });
const vacuum = createVacuum('vacuum', { cloudDeviceId: 'cloud-vacuum' });
const deviceIsOffline = { msg: 'device is probably offline' };

beforeEach(() => {
  createTestStore([accountSlice, devicesSlice]);
  dispatch(accountActions.updateProfile({ smoId: 'customer' }));
  dispatch(deviceActions.addDevice(lamp));
});
afterEach(() => void vi.useRealTimers());

describe('a new state', () => {
  it('is shown here and on the other phones, and sent to the cloud', async () => {
    const { client, cloud, shownStates, published } = connectOverCloud(lamp, { setDeviceState: {} });

    await client.send({ brightness: 5 }, { transitionTime: 100 });

    expect(cloud.setDeviceState).toHaveBeenCalledWith('cloud-lamp', { payload: { brightness: 5 } });
    expect(shownStates()).toEqual([{ brightness: 5 }]);
    expect(published).toEqual([
      { customerId: 'customer', deviceState: [{ deviceId: 'lamp', state: { brightness: 5 } }] },
    ]);
  });

  it('gets the action that a vacuum needs, which the phones don’t show', async () => {
    const { client, cloud, shownStates, publishedStates } = connectOverCloud(vacuum, { setDeviceState: {} });

    await client.send({ cleaning: 'on' });

    expect(cloud.setDeviceState).toHaveBeenCalledWith('cloud-vacuum', {
      payload: { cleaning: 'on', action: 'set' },
    });
    expect(shownStates()).toEqual([{ cleaning: 'on' }]);
    expect(publishedStates()).toEqual([{ cleaning: 'on' }]);
  });

  it.each([
    ['offline', deviceIsOffline],
    ['not connected', { connected: false }],
  ])('ends the link if the cloud answers that the device is %s', async (_, answer) => {
    const { client, cloud, onDisconnect, shownStates, publishedStates } = connectOverCloud(lamp, {
      setDeviceState: answer,
    });

    await client.send({ status: 'on' });

    expect(onDisconnect).toHaveBeenCalledOnce();
    expect(shownStates()).toEqual([{ status: 'on' }]);
    expect(publishedStates()).toEqual([{ status: 'on' }]);
    expect(cloud.getDeviceState).not.toHaveBeenCalled();
    expect(cloud.getDevicePing).not.toHaveBeenCalled();
  });

  it('is replaced by the error and the real state if the device refuses it', async () => {
    const { client, cloud, onDisconnect, shownStates, publishedStates } = connectOverCloud(lamp, {
      setDeviceState: { error: 'too hot' },
      getDeviceState: { status: 'off' },
    });

    await client.send({ status: 'on' });

    expect(shownStates()).toEqual([{ status: 'on' }, { error: 'too hot' }, { status: 'off' }]);
    expect(publishedStates()).toEqual([
      { status: 'on' },
      { type: 'status', status: 'off', ts: expect.any(Number) },
    ]);
    expect(onDisconnect).not.toHaveBeenCalled();
    expect(cloud.getDevicePing).not.toHaveBeenCalled();
  });

  it('counts as accepted if the answer is empty', async () => {
    const { client, cloud, onDisconnect, shownStates, publishedStates } = connectOverCloud(lamp, {
      setDeviceState: '',
    });

    await client.send({ status: 'on' });

    expect(shownStates()).toEqual([{ status: 'on' }]);
    expect(publishedStates()).toEqual([{ status: 'on' }]);
    expect(onDisconnect).not.toHaveBeenCalled();
    expect(cloud.getDeviceState).not.toHaveBeenCalled();
    expect(cloud.getDevicePing).not.toHaveBeenCalled();
  });
});

describe('a new state that could not be sent', () => {
  it('is replaced by the real state if the device answers a ping', async () => {
    const { client, shownStates, onDisconnect, onConnectionStatusResponse } = connectOverCloud(lamp, {
      getDevicePing: { type: 'pong' },
      getDeviceState: { status: 'off' },
    });

    await client.send({ status: 'on' });

    expect(shownStates()).toEqual([{ status: 'on' }, { status: 'off' }]);
    expect(onDisconnect).not.toHaveBeenCalled();
    expect(onConnectionStatusResponse).toHaveBeenCalledWith(client, true);
  });

  it.each([
    ['the ping fails', {}],
    ['the device is offline', { getDevicePing: deviceIsOffline }],
  ])('ends the link if %s', async (_, answers) => {
    const { client, onDisconnect } = connectOverCloud(lamp, answers);

    await client.send({ status: 'on' });

    expect(onDisconnect).toHaveBeenCalledOnce();
  });

  it('leads to no ping while the device installs an update', async () => {
    dispatch(deviceActions.updateDevice({ localDeviceId: 'lamp', updateState: 'INSTALLING' }));
    const { client, cloud } = connectOverCloud(lamp);

    await client.send({ status: 'on' });

    expect(cloud.getDevicePing).not.toHaveBeenCalled();
  });
});

describe('a routine command', () => {
  const command = { type: 'routine', action: 'put', id: '7' };

  it.each([
    { answer: { type: 'success' }, reported: ['success'] },
    { answer: { type: 'routine_list', routines: [] }, reported: ['success'] },
    { answer: { type: 'error', error: 'NO_SLOT' }, reported: ['NO_SLOT'] },
    { answer: { error: ['NO_SLOT'] }, reported: [['NO_SLOT']] },
  ])('reports its success or its error: %j', async ({ answer, reported }) => {
    const { client } = connectOverCloud(lamp, { sendCommand: answer });
    const outcomes: unknown[] = [];
    client.onSuccess(() => outcomes.push('success'));
    client.onError((error) => outcomes.push(error));

    await client.send(command);

    expect(outcomes).toEqual(reported);
  });

  it('leads to a ping if the cloud returns no answer from the device', async () => {
    const { client, cloud } = connectOverCloud(lamp, {
      sendCommand: undefined,
      getDevicePing: { type: 'pong' },
      getDeviceState: {},
    });

    await client.send(command);

    expect(cloud.getDevicePing).toHaveBeenCalledOnce();
  });
});

describe('a firmware update', () => {
  const INSTALLATION_TIME = 60_000;

  beforeEach(() => {
    vi.useFakeTimers();
    dispatch(deviceActions.updateDevice({ localDeviceId: 'lamp', firmwareUpdateTargetVersion: 'V1.2.0.0' }));
  });

  it.each([
    [
      'has succeeded if a newer lamp’s system information contains the new version',
      {
        hardwareRevision: '3',
        answers: { getDeviceInfo: { app_ver: 'v1.2.0.0' } },
        updateState: 'INSTALLED',
      },
    ],
    [
      'has succeeded if only a newer lamp’s state contains the new version',
      {
        hardwareRevision: '3',
        answers: { getDeviceInfo: {}, getDeviceState: { fwversion: 'V1.2.0.0' } },
        updateState: 'INSTALLED',
      },
    ],
    [
      'has failed if an older lamp’s state contains the old version',
      {
        hardwareRevision: '2',
        answers: { getDeviceInfo: { app_ver: 'v1.2.0.0' }, getDeviceState: { fwversion: 'V1.1.0.0' } },
        updateState: 'ERROR',
      },
    ],
    [
      'has failed if the lamp’s version can’t be read',
      { hardwareRevision: '3', answers: {}, updateState: 'ERROR' },
    ],
  ])('%s after a minute', async (_, { hardwareRevision, answers, updateState }) => {
    const { client, cloud } = connectOverCloud({ ...lamp, hardwareRevision }, { updateFW: {}, ...answers });
    const outcome = client.updateFW('http://phone/image');

    await vi.advanceTimersByTimeAsync(INSTALLATION_TIME - 1);
    expect(cloud.getDeviceInfo).not.toHaveBeenCalled();
    expect(cloud.getDeviceState).not.toHaveBeenCalled();

    await vi.advanceTimersByTimeAsync(1);
    expect(await outcome).toEqual({ updateState });
  });

  it('has succeeded if the lamp has the new version, even if the cloud never answered the update', async () => {
    const newerLamp = { ...lamp, hardwareRevision: '3' };
    const { client } = connectOverCloud(newerLamp, { getDeviceInfo: { app_ver: 'V1.2.0.0' } });
    const outcome = client.updateFW('http://phone/image');

    await vi.advanceTimersByTimeAsync(INSTALLATION_TIME);

    expect(await outcome).toEqual({ updateState: 'INSTALLED' });
  });

  const failWith = (status: number) => ({
    error: new RequestFailure('', 'http://cloud/device/x/update', { status, headers: {}, data: '' }),
  });

  it('fails at once if the cloud refuses it', async () => {
    const { client, cloud } = connectOverCloud(lamp);
    cloud.updateFW.mockResolvedValue(failWith(403));

    expect(await client.updateFW('http://phone/image')).toEqual({ updateState: 'ERROR' });
  });

  it('fails only after a minute if the gateway timed out, because the lamp may still install it', async () => {
    const { client, cloud } = connectOverCloud(lamp);
    cloud.updateFW.mockResolvedValue(failWith(504));
    const onEnd = vi.fn();
    void client.updateFW('http://phone/image').then(onEnd);

    await vi.advanceTimersByTimeAsync(INSTALLATION_TIME - 1);
    expect(onEnd).not.toHaveBeenCalled();

    await vi.advanceTimersByTimeAsync(1);
    expect(onEnd).toHaveBeenCalledWith({ updateState: 'ERROR' });
  });
});

it('sends and logs nothing for a device that is not registered with the cloud', async () => {
  const { client, cloud } = connectOverCloud({ ...lamp, cloudDeviceId: undefined });
  const traces: string[] = [];
  const stopTracing = onTrace((_, { title }) => traces.push(title));

  await client.send({ status: 'on' });
  await client.request();
  await client.ping();
  expect(await client.updateFW('http://phone/image')).toEqual({ updateState: 'ERROR' });
  stopTracing();

  for (const request of Object.values(cloud)) expect(request).not.toHaveBeenCalled();
  expect(traces).toEqual([]);
});
