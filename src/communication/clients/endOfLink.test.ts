/*
 * Checks when a TCP client gives up its link to a lamp, which reasons it reports, and which route
 * commands take afterwards. Each test gets a simulated socket, device and cloud from
 * connectOverTcp, provokes an event, and moves a fake clock up to a limit and then past it. Many
 * sends and pings are started with `void` instead of `await`, so that the test itself can go on
 * and move the clock. Results are read from the messages that the device received, the list of
 * disconnect reasons and the calls to the cloud.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { onTrace } from '#/core/logging/trace';
import { dispatch } from '#/core/store/storeAccess';
import { deviceActions } from '#/devices/devicesSlice';
import type { DeviceMessage } from '../messages/deviceMessage';
import { DisconnectReason } from './disconnectReason';
import { connectOverTcp, lamp } from './testing/connectOverTcp';

/*
 * The app notices in two steps that a device is gone. If a command gets no answer within two seconds, the device is
 * pinged. If it doesn't answer the ping within a second, its link is closed.
 */

const NOW = 1000;
const switchOn = { type: 'request', status: 'on' };
const switchOff = { type: 'request', status: 'off' };
const typesOf = (messages: DeviceMessage[]) => messages.map(({ type }) => type);

// The clock starts at the same time in each test, so the `ts` that the client adds to a message
// can be compared with NOW.
beforeEach(() => void vi.useFakeTimers({ now: NOW }));
afterEach(() => vi.useRealTimers());

describe('a ping', () => {
  it('ends the link if the device doesn’t answer within a second', async () => {
    const { client, disconnectReasons, socket } = connectOverTcp(lamp);
    void client.ping();

    // The limit is checked from both sides: after 999 ms nothing has been reported, and the 1000th
    // millisecond ends the link.
    await vi.advanceTimersByTimeAsync(999);
    expect(disconnectReasons()).toEqual([]);

    await vi.advanceTimersByTimeAsync(1);
    expect(disconnectReasons()).toEqual(['PING_FAIL']);
    expect(socket.isClosed).toBe(true);
  });

  it('gives the device another second, even if an earlier ping is still unanswered', async () => {
    const { client, sendFromDevice, disconnectReasons } = connectOverTcp(lamp);
    void client.ping();
    await vi.advanceTimersByTimeAsync(500);
    void client.ping();

    // The pings start at 0 and 500 ms, so their seconds end at 1000 and 1500 ms. The pong comes at
    // 1400 ms. If the first ping's limit still applied, the link would have ended 400 ms earlier.
    await vi.advanceTimersByTimeAsync(900); // too late for the first ping, in time for the second
    await sendFromDevice({ type: 'pong' });
    await vi.advanceTimersByTimeAsync(5000);

    expect(disconnectReasons()).toEqual([]);
  });

  it('is not reported as failed if the link has ended for another reason', async () => {
    const { client, disconnectReasons } = connectOverTcp(lamp);
    // This resolves although no pong comes and the clock stands still, so the promise doesn't wait
    // for the answer. The ping is still open when the link ends below.
    await client.ping();

    client.disconnect({ disconnectReason: DisconnectReason.WIFI_SWITCH });
    // The wait goes well past the ping's second. A limit that outlived the link would add
    // PING_FAIL to the reasons.
    await vi.advanceTimersByTimeAsync(5000);

    expect(disconnectReasons()).toEqual(['WIFI_SWITCH']);
  });
});

describe('a command', () => {
  it('leads to no ping if the device answers it', async () => {
    const { client, sendFromDevice, received, disconnectReasons } = connectOverTcp(lamp);
    void client.send(switchOn);
    await vi.advanceTimersByTimeAsync(1000);

    await sendFromDevice({ type: 'status', status: 'on' });
    await vi.advanceTimersByTimeAsync(5000);

    expect(typesOf(received)).toEqual(['request']);
    expect(disconnectReasons()).toEqual([]);
  });

  it('leads to a ping after two seconds without an answer', async () => {
    const { client, received } = connectOverTcp(lamp);
    void client.send(switchOff);
    await vi.advanceTimersByTimeAsync(1500);
    void client.send(switchOn); // a second command must not extend the two seconds

    // The clock is now at 1999 ms, and the next step makes it 2000. If the second command
    // restarted the wait, the ping would come at 3500 ms instead.
    await vi.advanceTimersByTimeAsync(499);
    expect(typesOf(received)).not.toContain('ping');

    await vi.advanceTimersByTimeAsync(1);
    expect(received.at(-1)?.type).toBe('ping');
  });

  it('goes through the cloud after three seconds, when the unanswered ping ends the link', async () => {
    const { client, fallBackApi, disconnectReasons } = connectOverTcp(lamp);
    void client.send(switchOn);

    // Two seconds for the command and one for the ping make 3000 ms. Until then the cloud must
    // stay unused, or the lamp could get the command twice.
    await vi.advanceTimersByTimeAsync(2999);
    expect(disconnectReasons()).toEqual([]);
    expect(fallBackApi.setDeviceState).not.toHaveBeenCalled();

    await vi.advanceTimersByTimeAsync(1);
    expect(disconnectReasons()).toEqual(['PING_FAIL']);
    expect(fallBackApi.setDeviceState.mock.calls).toEqual([['cloud-lamp', { payload: switchOn }]]);
  });
});

describe('a link stays open', () => {
  it('if the device takes 2.5 seconds for each answer', async () => {
    const { client, device, received, disconnectReasons } = connectOverTcp(lamp);
    let answered = 0; // the device answers one message after the other
    // The first press shows why this is hard. Its request goes out at 0 ms and the ping at 2000
    // ms, but the tick at 2500 ms answers the request with a status. The pong can't come before
    // 5000 ms, long after the ping's second, so the link survives only because the status counts
    // as a sign of life too.
    setInterval(() => {
      const message = received[answered];
      if (!message) return;
      answered++;
      device.send(message.type === 'ping' ? { type: 'pong' } : { type: 'status', status: 'on' });
    }, 2500);

    for (let press = 1; press <= 4; press++) {
      void client.send({ ...switchOn, press });
      await vi.advanceTimersByTimeAsync(4000);
    }
    // At one answer every 2.5 seconds, the device can work off up to 12 waiting messages in this
    // time. The second wait then shows whether new ones still arrive.
    await vi.advanceTimersByTimeAsync(30_000);
    expect(disconnectReasons()).toEqual([]);

    const messageCount = received.length;
    await vi.advanceTimersByTimeAsync(30_000);
    expect(received).toHaveLength(messageCount); // the app has stopped pinging the device
  });

  it('if the phone was asleep when the device answered a ping', async () => {
    const { client, sendFromDevice, disconnectReasons } = connectOverTcp(lamp);
    void client.ping();
    // This changes the date without firing timers. When the ping's second has run out, the clock
    // is 61 seconds ahead, and the client must not take that for a missing answer.
    vi.setSystemTime(Date.now() + 60_000); // while the phone sleeps, its timers stop
    await vi.advanceTimersByTimeAsync(1000);

    await sendFromDevice({ type: 'pong' });
    await vi.advanceTimersByTimeAsync(30_000);

    expect(disconnectReasons()).toEqual([]);
  });
});

describe('a link that the device has closed', () => {
  it.each([
    ['a failure if there was an error', { error: new Error('read ECONNRESET'), reason: 'TCP_SOCKET_ERROR' }],
    ['a normal end if there was no error', { error: null, reason: 'TCP_SOCKET_CLOSED' }],
  ])('is reported as %s', (_, { error, reason }) => {
    const { socket, disconnectReasons } = connectOverTcp(lamp);

    socket.fail(error);

    // The test never waits, so the report has to be made while the socket's failure is being
    // handled.
    expect(disconnectReasons()).toEqual([reason]);
  });

  // The caller has to expect several reports, because each failed message leads to one.
  it('is reported again by a message that can’t be sent over it', async () => {
    const { client, socket, disconnectReasons } = connectOverTcp(lamp);
    socket.fail(new Error('read ECONNRESET'));

    // A rejected promise would fail the test here. The caller learns of the dead link from the
    // second reason, not from an exception.
    await client.send(switchOn);

    expect(disconnectReasons()).toEqual(['TCP_SOCKET_ERROR', 'TCP_SOCKET_CLOSED']);
  });

  it('leaves the cloud as a route for commands', async () => {
    const { client, socket, fallBackApi } = connectOverTcp(lamp);
    const onSuccess = vi.fn();
    client.onSuccess(onSuccess);
    socket.fail(null);

    await client.send(switchOn);
    await client.send({ type: 'routine', action: 'list', id: '0' });

    // The two commands take different operations. A change of the state is wrapped in `payload`
    // and carries no time, while the routine command is sent as it is, with `ts` added.
    expect(fallBackApi.setDeviceState.mock.calls).toEqual([['cloud-lamp', { payload: switchOn }]]);
    expect(fallBackApi.sendCommand.mock.calls).toEqual([
      ['cloud-lamp', { type: 'routine', action: 'list', id: '0', ts: NOW }],
    ]);
    expect(onSuccess).toHaveBeenCalledOnce();
  });

  it('leaves the cloud as a route even if the device was registered there only recently', async () => {
    // The client starts with a record that has no cloud id, and the store learns the id only
    // afterwards. The command can reach the new id only if the record is read again when sending,
    // as sendOverCloud does.
    const { client, socket, fallBackApi } = connectOverTcp({ ...lamp, cloudDeviceId: undefined });
    dispatch(deviceActions.addDevice({ ...lamp, cloudDeviceId: 'new-cloud-lamp' }));
    socket.fail(null);

    await client.send(switchOn);

    expect(fallBackApi.setDeviceState).toHaveBeenCalledWith('new-cloud-lamp', expect.anything());
  });

  it('is no reason to send a factory reset through the cloud', async () => {
    const { client, socket, fallBackApi } = connectOverTcp(lamp);
    socket.fail(null);

    await client.send({ type: 'factory_reset' });

    // Both operations are checked, because a command could take either: changes of the state use
    // the first, other commands the second.
    expect(fallBackApi.setDeviceState).not.toHaveBeenCalled();
    expect(fallBackApi.sendCommand).not.toHaveBeenCalled();
  });
});

describe('a firmware update', () => {
  const url = 'http://127.0.10.2/image?token=secret';

  it('ends the link two seconds after the command, because the device restarts', async () => {
    const { client, received, disconnectReasons } = connectOverTcp(lamp);
    void client.updateFW(url);

    await vi.advanceTimersByTimeAsync(1999);
    // The `ts` is still NOW, because the message got its time before the clock moved.
    expect(received).toEqual([{ type: 'fw_update', url, ts: NOW }]);
    expect(disconnectReasons()).toEqual([]);

    await vi.advanceTimersByTimeAsync(1);
    expect(disconnectReasons()).toEqual(['FW_UPDATE']);
  });

  it('is traced without its token, which gives access to this phone’s files', async () => {
    const { client } = connectOverTcp(lamp);
    const traces: unknown[] = [];
    const stopTracing = onTrace((_tag, trace) => traces.push(trace));

    void client.updateFW(url);
    // Lets pending promises finish without moving the clock, so that traces written after an
    // `await` are collected before the listener is removed.
    await vi.advanceTimersByTimeAsync(0);
    stopTracing();

    // This comes first because the check for the token would also pass if nothing had been traced.
    expect(JSON.stringify(traces)).toContain('127.0.10.2/image');
    expect(JSON.stringify(traces)).not.toContain('secret');
  });
});

/** The app releases a client when it no longer needs it, for example because another link has replaced its own. */
describe('a released client', () => {
  it('still sends its last messages, and then closes the socket', async () => {
    const { client, socket, received } = connectOverTcp(lamp);
    void client.ping();
    void client.send({ type: 'factory_reset' });

    client.release();
    await vi.advanceTimersByTimeAsync(0);
    expect(typesOf(received)).toEqual(['ping', 'factory_reset']);
    // Ending and closing are separate states: the socket is ended without any time passing, and
    // must be closed five seconds later at the latest.
    expect(socket.isEnded).toBe(true);

    await vi.advanceTimersByTimeAsync(5000);
    expect(socket.isClosed).toBe(true);
  });

  it('reports nothing any more, not even the end of its link', async () => {
    const { client, sendFromDevice, events, publishedStates, disconnectReasons } = connectOverTcp(lamp);
    void client.ping();

    client.release();
    // Three occasions for a report follow the release: a state from the device, a disconnect, and
    // the open ping, whose second runs out during the wait.
    await sendFromDevice({ type: 'status', status: 'on' });
    client.disconnect();
    await vi.advanceTimersByTimeAsync(5000);

    expect(events).toEqual([]);
    expect(publishedStates()).toEqual([]);
    expect(disconnectReasons()).toEqual([]);
  });
});
