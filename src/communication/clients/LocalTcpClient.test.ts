import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { accountActions } from '#/core/account/accountSlice';
import { dispatch } from '#/core/store/storeAccess';
import { connectOverTcp, lamp } from './testing/connectOverTcp';

/*
 * Each test connects a client to a simulated device. `received` lists what the device has received, `shownStates` what
 * this phone shows, and `publishedStates` what the account's other phones are sent.
 */

const NOW = 1000;
const switchOn = { type: 'request', status: 'on' };

beforeEach(() => void vi.useFakeTimers({ now: NOW }));
afterEach(() => vi.useRealTimers());

describe('a command', () => {
  it('is shown here and on the other phones before it is sent', () => {
    const { client, shownStates, published, received } = connectOverTcp(lamp);
    dispatch(accountActions.updateProfile({ smoId: 'customer' }));

    void client.send(switchOn);

    expect(shownStates()).toEqual([switchOn]);
    expect(published).toEqual([
      { customerId: 'customer', deviceState: [{ deviceId: 'lamp', state: switchOn }] },
    ]);
    expect(received).toEqual([]);
  });

  it('reaches the device with the time at which it was sent', async () => {
    const { client, received } = connectOverTcp(lamp);

    await client.send(switchOn);

    expect(received).toEqual([{ ...switchOn, ts: NOW }]);
    expect(client.getLatestSendCommandTimeStamp()).toBe(NOW);
  });

  it('can have a transition time of 0', async () => {
    const { client, received } = connectOverTcp(lamp);

    await client.send(switchOn, { transitionTime: 0 });

    expect(received).toEqual([{ ...switchOn, transitionTime: 0, ts: NOW }]);
  });

  it('is only shown, not sent, if the caller wants that', async () => {
    const { client, received, shownStates } = connectOverTcp(lamp);

    await client.send(switchOn, { isOptimisticOnly: true });

    expect(shownStates()).toEqual([switchOn]);
    expect(received).toEqual([]);
  });

  it('loses special spaces, which the device can’t parse', async () => {
    const { client, received } = connectOverTcp(lamp);
    const [noBreakSpace, wideSpace, byteOrderMark] = ['\u00a0', '\u2003', '\ufeff'];

    await client.send({ type: 'geo', timezone: `C${noBreakSpace}E${wideSpace}T - 1${byteOrderMark}` });

    expect(received).toEqual([{ type: 'geo', timezone: 'CET - 1', ts: NOW }]);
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

  it('arrive even if one of them is too long and goes through the cloud', async () => {
    const { client, received, fallBackApi, disconnectReasons } = connectOverTcp(lamp);

    await Promise.all([client.send(reset(1)), client.send(tooLong), client.send(reset(2))]);

    expect(received.map(({ count }) => count)).toEqual([1, 2]);
    expect(fallBackApi.setDeviceState.mock.calls).toEqual([['cloud-lamp', { payload: tooLong }]]);
    expect(disconnectReasons()).toEqual([]);
  });
});

describe('a command that contains a scene', () => {
  const playScene = { type: 'routine', action: 'routine_run', id: '0', scene: '117', commands: 's 1;' };

  it('shows the scene at once if the device is to play it now', async () => {
    const { client, received, shownStates, publishedStates } = connectOverTcp(lamp);

    await client.send({ ...playScene });

    const stateDuringScene = { active_scene: '117', mode: 'cmd' };
    expect(shownStates()).toEqual([{ ...playScene, ...stateDuringScene }]);
    expect(publishedStates()).toMatchObject([playScene]);
    expect(received).toMatchObject([playScene]);
  });

  it.each([
    ['it deletes the scene', { ...playScene, action: 'delete' }],
    ['the scene belongs to a routine', { ...playScene, id: '201' }],
  ])('shows nothing if %s', async (_, command) => {
    const { client, received, shownStates } = connectOverTcp(lamp);

    await client.send({ ...command });

    expect(received).toMatchObject([command]);
    expect(shownStates()).toEqual([]);
  });
});

describe('the state of the device', () => {
  it('is requested from the device', async () => {
    const { client, received } = connectOverTcp(lamp);

    await client.request();

    expect(received).toEqual([{ type: 'request', ts: NOW }]);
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
    await client.send(switchOn);
    received.length = 0;

    await sendFromDevice({ type: 'error', error: 'too hot' });
    await sendFromDevice({ type: 'error', error: 'too hot' });

    expect(received).toEqual([{ type: 'request', ts: NOW }]);
  });

  it('is requested if the device answers a ping but not the command before it', async () => {
    const { client, received, sendFromDevice, fallBackApi } = connectOverTcp(lamp);
    await sendFromDevice({ type: 'status', status: 'off' });
    void client.send(switchOn);
    await vi.advanceTimersByTimeAsync(2000); // a command without an answer leads to a ping after two seconds
    expect(received).toMatchObject([switchOn, { type: 'ping' }]);
    received.length = 0;

    await sendFromDevice({ type: 'pong' });
    await vi.advanceTimersByTimeAsync(1000); // time in which the command could wrongly be sent again

    expect(received).toEqual([{ type: 'request', ts: expect.any(Number) }]);
    expect(fallBackApi.setDeviceState).not.toHaveBeenCalled();
  });
});

describe('the free routine slots of a lamp', () => {
  const report = { type: 'slot_count', max: 16, used: 2 };
  const slotCount = (openSlotCount: number) => ({
    type: 'update_slot_count',
    payload: { localDeviceId: 'lamp', openSlotCount },
  });

  it('are the reported maximum minus the used ones', async () => {
    const { sendFromDevice, events, publishedStates } = connectOverTcp({ ...lamp, hardwareRevision: '2' });

    await sendFromDevice(report);

    expect(events).toEqual([slotCount(16 - 2)]);
    expect(publishedStates()).toEqual([]); // the other phones need not know
  });

  it('are 6 minus the used ones on newer boards, whatever maximum they report', async () => {
    const { sendFromDevice, events } = connectOverTcp({ ...lamp, hardwareRevision: '3' });

    await sendFromDevice(report);

    expect(events).toEqual([slotCount(6 - 2)]);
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

it('a list of routines is reported with the id of its device', async () => {
  const onRoutineListChange = vi.fn();
  const { sendFromDevice } = connectOverTcp(lamp, { onRoutineListChange });

  await sendFromDevice({ type: 'routine_list', routines: [{ id: 7 }] });

  expect(onRoutineListChange.mock.calls).toEqual([['lamp', [{ id: 7 }]]]);
});
