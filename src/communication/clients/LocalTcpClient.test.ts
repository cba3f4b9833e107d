import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { accountActions, accountSlice } from '#/core/account/accountSlice';
import { dispatch } from '#/core/store/storeAccess';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { devicesSlice } from '#/devices/devicesSlice';
import { connectOverTcp, lamp, vacuum } from './testing/connectOverTcp';

const NOW = 1000;

beforeEach(() => {
  vi.useFakeTimers({ now: NOW });
  createTestStore([accountSlice, devicesSlice]);
  dispatch(accountActions.updateProfile({ smoId: 'customer' }));
});
afterEach(() => vi.useRealTimers());

describe('a command', () => {
  it('is shown here and on the other phones before it is sent', () => {
    const { client, shownStates, published, received } = connectOverTcp(lamp);

    void client.send({ type: 'request', status: 'on' });

    expect(shownStates()).toEqual([{ type: 'request', status: 'on' }]);
    expect(published).toEqual([
      {
        customerId: 'customer',
        deviceState: [{ deviceId: 'lamp', state: { type: 'request', status: 'on' } }],
      },
    ]);
    expect(received).toEqual([]);
  });

  it('reaches the device with the time at which it was sent', async () => {
    const { client, received } = connectOverTcp(lamp);

    await client.send({ type: 'request', status: 'on' });

    expect(received).toEqual([{ type: 'request', status: 'on', ts: NOW }]);
    expect(client.getLatestSendCommandTimeStamp()).toBe(NOW);
  });

  it('gets the action that a vacuum needs, which the phones don’t show', async () => {
    const { client, received, shownStates, publishedStates } = connectOverTcp(vacuum);

    await client.send({ type: 'request', cleaning: 'on' });

    expect(received).toEqual([{ type: 'request', cleaning: 'on', action: 'set', ts: NOW }]);
    expect(shownStates()).toEqual([{ type: 'request', cleaning: 'on' }]);
    expect(publishedStates()).toEqual([{ type: 'request', cleaning: 'on' }]);
  });

  it('keeps an action of its own', async () => {
    const { client, received } = connectOverTcp(vacuum);

    await client.send({ type: 'request', action: 'reset', filter: true });

    expect(received).toEqual([{ type: 'request', action: 'reset', filter: true, ts: NOW }]);
  });

  it('can have a transition time of 0', async () => {
    const { client, received } = connectOverTcp(lamp);

    await client.send({ type: 'request', status: 'on' }, { transitionTime: 0 });

    expect(received).toEqual([{ type: 'request', status: 'on', transitionTime: 0, ts: NOW }]);
  });

  it('is shown but not sent if it is only optimistic', async () => {
    const { client, received, shownStates } = connectOverTcp(lamp);

    await client.send({ type: 'request', status: 'off' }, { isOptimisticOnly: true });

    expect(shownStates()).toEqual([{ type: 'request', status: 'off' }]);
    expect(received).toEqual([]);
  });

  it('loses whitespace that the device can’t parse', async () => {
    const { client, received } = connectOverTcp(lamp);

    await client.send({ type: 'geo', timezone: 'a\u00a0b\u2003c\td e\ufeff' });

    expect(received).toEqual([{ type: 'geo', timezone: 'abc\td e', ts: NOW }]);
  });
});

describe('commands that are sent at the same time', () => {
  const reset = (count: number) => ({ type: 'request', action: 'reset', count });
  /** Encrypted packets hold at most 65,535 bytes. */
  const tooLong = { type: 'request', action: 'reset', text: 'x'.repeat(70_000) };

  it('arrive in order', async () => {
    const { client, received } = connectOverTcp(lamp);

    await Promise.all([1, 2, 3, 4, 5, 6, 7, 8].map((count) => client.send(reset(count))));

    expect(received.map(({ count }) => count)).toEqual([1, 2, 3, 4, 5, 6, 7, 8]);
  });

  it('go through the cloud if they are too long for the link, which still delivers the others', async () => {
    const { client, received, cloud, disconnectReasons } = connectOverTcp(lamp);

    await Promise.all([client.send(reset(1)), client.send(tooLong), client.send(reset(2))]);

    expect(received.map(({ count }) => count)).toEqual([1, 2]);
    expect(cloud.setDeviceState.mock.calls).toEqual([['cloud-lamp', { payload: tooLong }]]);
    expect(disconnectReasons()).toEqual([]);
  });
});

describe('a scene', () => {
  const scene = { type: 'routine', action: 'routine_run', id: '0', scene: '117', commands: 's 1;' };

  it('is shown at once if it plays now', async () => {
    const { client, received, shownStates, publishedStates } = connectOverTcp(lamp);

    await client.send({ ...scene });

    expect(shownStates()).toEqual([{ ...scene, active_scene: '117', mode: 'cmd' }]);
    expect(publishedStates()).toMatchObject([scene]);
    expect(received).toMatchObject([scene]);
  });

  it.each([
    ['is deleted', { ...scene, action: 'delete' }],
    ['belongs to a routine', { ...scene, id: '201' }],
  ])('is sent without being shown if it %s', async (_, command) => {
    const { client, received, shownStates } = connectOverTcp(lamp);

    await client.send({ ...command });

    expect(received).toMatchObject([command]);
    expect(shownStates()).toEqual([]);
  });
});

describe('the state of the device', () => {
  it('is requested from a lamp without an action', async () => {
    const { client, received } = connectOverTcp(lamp);

    await client.request();

    expect(received).toEqual([{ type: 'request', ts: NOW }]);
  });

  it('is requested from a vacuum with an action', async () => {
    const { client, received } = connectOverTcp(vacuum);

    await client.request();

    expect(received).toEqual([{ type: 'request', action: 'get', ts: NOW }]);
  });

  it('is shown here and on the other phones when the device reports it', async () => {
    const { sendFromDevice, shownStates, publishedStates } = connectOverTcp(lamp);

    await sendFromDevice({ type: 'statechange', status: 'on' });

    expect(shownStates()).toEqual([{ type: 'statechange', status: 'on' }]);
    expect(publishedStates()).toEqual([{ type: 'statechange', status: 'on' }]);
  });

  it('is requested once if the device refuses a command', async () => {
    const { client, received, sendFromDevice } = connectOverTcp(lamp);
    await sendFromDevice({ type: 'status', status: 'off' });
    await client.send({ type: 'request', status: 'on' });
    received.length = 0;

    await sendFromDevice({ type: 'error', error: 'too hot' });
    await sendFromDevice({ type: 'error', error: 'too hot' });

    expect(received).toEqual([{ type: 'request', ts: NOW }]);
  });

  it('is requested if the device answers a ping but not the command before it', async () => {
    const { client, received, sendFromDevice, cloud } = connectOverTcp(lamp);
    await sendFromDevice({ type: 'status', status: 'off' });
    void client.send({ type: 'request', status: 'on' });
    await vi.advanceTimersByTimeAsync(2000);
    expect(received.at(-1)).toMatchObject({ type: 'ping' });
    received.length = 0;

    await sendFromDevice({ type: 'pong' });
    await vi.advanceTimersByTimeAsync(1000);

    expect(received).toEqual([{ type: 'request', ts: expect.any(Number) }]);
    expect(cloud.setDeviceState).not.toHaveBeenCalled();
  });
});

describe('the free routine slots of a lamp', () => {
  const report = { type: 'slot_count', max: 16, used: 2 };
  const slotCount = (openSlotCount: number) => ({
    type: 'update_slot_count',
    payload: { localDeviceId: 'lamp', openSlotCount },
  });

  it('are those that the lamp reports', async () => {
    const { sendFromDevice, events, published } = connectOverTcp({ ...lamp, hardwareRevision: '2' });

    await sendFromDevice(report);

    expect(events).toEqual([slotCount(14)]);
    expect(published).toEqual([]);
  });

  it('are part of only 6 slots on newer boards, whatever maximum they report', async () => {
    const { sendFromDevice, events } = connectOverTcp({ ...lamp, hardwareRevision: '3' });

    await sendFromDevice(report);

    expect(events).toEqual([slotCount(4)]);
  });
});

describe('a handler for success', () => {
  it('is called once, by the next success', async () => {
    const { client, sendFromDevice } = connectOverTcp(lamp);
    const onSuccess = vi.fn();
    client.onSuccess(onSuccess);

    await sendFromDevice({ type: 'success' });
    await sendFromDevice({ type: 'success' });

    expect(onSuccess).toHaveBeenCalledOnce();
  });

  it('is called at once if another handler replaces it', () => {
    const { client } = connectOverTcp(lamp);
    const replaced = vi.fn();
    const latest = vi.fn();

    client.onSuccess(replaced);
    client.onSuccess(latest);

    expect(replaced).toHaveBeenCalledOnce();
    expect(latest).not.toHaveBeenCalled();
  });

  it('is called by a list of routines, which is also reported', async () => {
    const onRoutineListChange = vi.fn();
    const { client, sendFromDevice } = connectOverTcp(lamp, { onRoutineListChange });
    const onSuccess = vi.fn();
    client.onSuccess(onSuccess);

    await sendFromDevice({ type: 'routine_list', routines: [{ id: 7 }] });

    expect(onSuccess).toHaveBeenCalledOnce();
    expect(onRoutineListChange.mock.calls).toEqual([['lamp', [{ id: 7 }]]]);
  });
});

describe('a handler for errors', () => {
  it('is called once, by the next error', async () => {
    const { client, sendFromDevice } = connectOverTcp(lamp);
    const onError = vi.fn();
    client.onError(onError);

    await sendFromDevice({ type: 'success', error: null });
    expect(onError).not.toHaveBeenCalled();

    await sendFromDevice({ type: 'error', error: 'full' });
    await sendFromDevice({ type: 'error', error: 'full' });
    expect(onError.mock.calls).toEqual([['full']]);
  });

  it('is dropped if another handler replaces it', async () => {
    const { client, sendFromDevice } = connectOverTcp(lamp);
    const replaced = vi.fn();
    const latest = vi.fn();
    client.onError(replaced);
    client.onError(latest);

    await sendFromDevice({ type: 'error', error: 'full' });

    expect(replaced).not.toHaveBeenCalled();
    expect(latest).toHaveBeenCalledOnce();
  });
});
