import { randomBytes, randomInt } from 'node:crypto';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { accountActions, accountSlice } from '#/core/account/accountSlice';
import { onTrace } from '#/core/logging/trace';
import { dispatch } from '#/core/store/storeAccess';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { deviceActions, devicesSlice } from '#/devices/devicesSlice';
import recorded from '../../../simulated-home/devices/encryptedExchange.json' with { type: 'json' };
import { EncryptedLink } from '../../../simulated-home/devices/encryptedLink';
import { envelope, PacketType } from '../framing/packet';
import type { DeviceMessage } from '../messages/deviceMessage';
import type { ClientEvent } from './clientEvents';
import { ClientVariants, type LocalTcpClientOptions } from './clientOptions';
import { DisconnectReason } from './disconnectReason';
import { LocalTcpClient } from './LocalTcpClient';
import { createFakeSocket } from './testing/fakeSocket';

const { aesKey, exchange } = recorded;
const [, phoneHalf, deviceHalf, ...messages] = exchange;
const from = (end: string) => messages.filter((entry) => entry.from === end);
const bytes = (hex: string) => Uint8Array.from(Buffer.from(hex, 'hex'));

const lamp = { localDeviceId: 'lamp', cloudDeviceId: 'c', productId: '@tovra.lighting.cw-ww.e27', aesKey };
const vacuum = { ...lamp, productId: '@tovra.cleaning.zr2' };

/** A client and, at the other end of its socket, a device that reads with code of its own. */
function link(options: Partial<LocalTcpClientOptions> = {}) {
  const heard: DeviceMessage[] = [];
  const events: ClientEvent[] = [];
  const published: unknown[] = [];
  const toApp: Uint8Array[] = [];
  const device = new EncryptedLink({
    ident: {},
    aesKey,
    drawHalf: () => Buffer.from(bytes(deviceHalf!.half!)),
    send: (packet) => void toApp.push(packet),
    onMessage: (message) => heard.push(message),
  });
  device.receive(Buffer.from(bytes(phoneHalf!.bytes)));
  toApp.length = 0;
  const socket = createFakeSocket((packet) => device.receive(Buffer.from(packet)));
  const onDisconnect = vi.fn();
  const cloud = {
    sendCommand: vi.fn(async () => ({ type: 'success' })),
    setDeviceState: vi.fn(async () => {}),
  };
  const client = new LocalTcpClient({
    variant: ClientVariants.LOCAL_TCP,
    device: lamp,
    nativeClient: socket,
    wsClient: { emit: (_event, payload) => published.push(payload) },
    onDisconnect,
    storeDispatcher: (event) => events.push(event),
    fallBackApi: cloud,
    ipAddress: '127.0.20.1',
    initialSendingIV: bytes(phoneHalf!.half! + deviceHalf!.half!),
    initialReceivingIV: bytes(deviceHalf!.half! + phoneHalf!.half!),
    ...options,
  });
  events.length = 0; // the slot status that every new client reports
  return {
    client,
    socket,
    heard,
    events,
    published,
    cloud,
    reasons: () => onDisconnect.mock.calls.map(([, given]) => given.disconnectReason),
    states: () => events.flatMap(({ payload }) => ('state' in payload ? payload.state : [])),
    /** The device says something. */
    say(message: DeviceMessage) {
      device.send(message);
      for (const packet of toApp.splice(0)) socket.receive(packet);
    },
  };
}

const settle = () => vi.advanceTimersByTimeAsync(0);

beforeEach(() => {
  vi.useFakeTimers({ now: 1000 });
  createTestStore([accountSlice, devicesSlice]);
  dispatch(accountActions.updateProfile({ smoId: 'customer' }));
});
afterEach(() => vi.useRealTimers());

describe('on the wire', () => {
  it('speaks the recorded exchange byte for byte', async () => {
    const { client, socket } = link();
    for (const { message } of from('phone')) {
      const { ts, ...rest } = message as { ts: number };
      vi.setSystemTime(ts);
      await client.send(rest);
    }
    expect(socket.written.map((packet) => Buffer.from(packet).toString('hex'))).toEqual(
      from('phone').map((entry) => entry.bytes),
    );
  });

  it('understands the device however the stream is cut', async () => {
    const stream = bytes(
      from('device')
        .map((entry) => entry.bytes)
        .join(''),
    );
    for (let cut = 0; cut < stream.length; cut++) {
      const { client, socket, states } = link({ receivedBytes: stream.subarray(0, cut) });
      const onError = vi.fn();
      client.onError(onError);
      socket.receive(stream.subarray(cut));
      await settle();
      expect(states()).toEqual(
        from('device')
          .slice(0, 2)
          .map(({ message }) => message),
      );
      expect(onError.mock.calls).toEqual([['Küche: No routine slots left']]);
    }
  });

  it('hears plain messages only once the device has proved to hold its key', async () => {
    const onProven = vi.fn();
    const { socket, say, states } = link({ onProven });
    const plain = envelope(JSON.stringify({ type: 'status', status: 'plain' }));
    socket.receive(plain);
    // A wrong key can yield a text by chance, even one that JSON knows.
    say(12 as never);
    await settle();
    expect(states()).toEqual([]);
    expect(onProven).not.toHaveBeenCalled();
    say({ type: 'status', status: 'secret' });
    socket.receive(plain);
    await settle();
    expect(states()).toMatchObject([{ status: 'secret' }, { status: 'plain' }]);
    expect(onProven).toHaveBeenCalledTimes(1);
  });

  it('keeps the order of messages sent at once, and leaves out one that is too long', async () => {
    const { client, heard, cloud, reasons } = link();
    const long = { type: 'request', action: 'reset', text: 'x'.repeat(70_000) };
    await Promise.all([
      ...Array.from({ length: 20 }, (_, count) => client.send({ type: 'request', action: 'reset', count })),
      client.send(long),
      client.send({ type: 'request', action: 'reset', count: 20 }),
    ]);
    expect(heard.map(({ count }) => count)).toEqual(Array.from({ length: 21 }, (_, count) => count));
    expect(cloud.setDeviceState.mock.calls).toEqual([['c', { payload: long }]]);
    expect(reasons()).toEqual([]);
  });

  it('removes blanks that the device cannot read', async () => {
    const { client, heard } = link();
    await client.send({ type: 'geo', timezone: 'a\u00a0b\u2003c\td e\ufeff' });
    expect(heard).toEqual([{ type: 'geo', timezone: 'abc\td e', ts: 1000 }]);
  });
});

describe('messages', () => {
  it.each([
    ['a state write', lamp, { type: 'request', status: 'on' }, { type: 'request', status: 'on' }],
    [
      'the vacuum is told to set',
      vacuum,
      { type: 'request', cleaning: 'on' },
      { type: 'request', cleaning: 'on', action: 'set' },
    ],
    [
      'an action of its own stays',
      vacuum,
      { type: 'request', action: 'reset', filter: true },
      { type: 'request', action: 'reset', filter: true },
    ],
  ])('%s', async (_, device, message, sent) => {
    const { client, heard, states, published } = link({ device });
    const sending = client.send(message);
    // The app shows it before anything has left.
    expect(states()).toEqual([message]);
    expect(published).toEqual([
      { customerId: 'customer', deviceState: [{ deviceId: 'lamp', state: message }] },
    ]);
    await sending;
    expect(heard).toEqual([{ ...sent, ts: 1000 }]);
    expect(client.getLatestSendCommandTimeStamp()).toBe(1000);
  });

  it('asks for the state, the vacuum with an action', async () => {
    for (const device of [lamp, vacuum]) {
      const { client, heard } = link({ device });
      await client.request();
      expect(heard).toEqual([{ type: 'request', ...(device === vacuum && { action: 'get' }), ts: 1000 }]);
    }
  });

  it('carries a transition time of 0, and can show a state without sending it', async () => {
    const { client, heard, states } = link();
    await client.send({ type: 'request', status: 'off' }, { isOptimisticOnly: true });
    await client.send({ type: 'request', status: 'on' }, { transitionTime: 0 });
    expect(states()).toMatchObject([{ status: 'off' }, { status: 'on' }]);
    expect(heard).toEqual([{ type: 'request', status: 'on', transitionTime: 0, ts: 1000 }]);
  });

  it('shows a scene that plays at once, but no other routine command', async () => {
    const { client, states, published, heard } = link();
    const scene = { type: 'routine', action: 'routine_run', id: '0', scene: '117', commands: 's 1;' };
    await client.send({ ...scene, action: 'delete' });
    await client.send({ ...scene, id: '201' });
    expect(states()).toEqual([]);
    await client.send({ ...scene });
    expect(states()).toEqual([{ ...scene, active_scene: '117', mode: 'cmd' }]);
    expect(published).toMatchObject([{ deviceState: [{ state: scene }] }]);
    expect(heard).toHaveLength(3);
  });

  it.each([
    ['2', 14],
    ['3', 4],
  ])('publishes states and counts free slots, on revision %s', async (hardwareRevision, openSlotCount) => {
    const { say, events, published } = link({ device: { ...lamp, hardwareRevision } });
    say({ type: 'slot_count', max: 16, used: 2 });
    say({ type: 'statechange', status: 'on' });
    await settle();
    expect(events.map(({ payload }) => payload)).toEqual([
      { localDeviceId: 'lamp', openSlotCount },
      { localDeviceId: 'lamp', state: { type: 'statechange', status: 'on' } },
    ]);
    expect(published).toHaveLength(1);
  });

  it('acknowledges commands one by one', async () => {
    const lists = vi.fn();
    const { client, say } = link({ onRoutineListChange: lists });
    const [first, second, third, error, laterError] = [vi.fn(), vi.fn(), vi.fn(), vi.fn(), vi.fn()];
    client.onSuccess(first);
    client.onSuccess(second);
    expect(first).toHaveBeenCalledOnce();
    client.onError(error);
    client.onError(laterError);
    say({ type: 'success', error: null });
    say({ type: 'success' });
    await settle();
    expect(second).toHaveBeenCalledOnce();
    expect(laterError).not.toHaveBeenCalled();
    client.onSuccess(third);
    say({ type: 'routine_list', routines: [{ id: 7 }] });
    say({ type: 'error', error: 'full' });
    await settle();
    expect(third).toHaveBeenCalledOnce();
    expect(lists.mock.calls).toEqual([['lamp', [{ id: 7 }]]]);
    expect(error).not.toHaveBeenCalled();
    expect(laterError.mock.calls).toEqual([['full']]);
  });
});

describe('the end of a link', () => {
  it('comes one second after the last ping that stays without an answer', async () => {
    const { client, say, reasons, socket } = link();
    void client.ping();
    await vi.advanceTimersByTimeAsync(500);
    void client.ping();
    await vi.advanceTimersByTimeAsync(900);
    say({ type: 'pong' });
    await vi.advanceTimersByTimeAsync(5000);
    expect(reasons()).toEqual([]);
    void client.ping();
    await vi.advanceTimersByTimeAsync(1000);
    expect(reasons()).toEqual([DisconnectReason.PING_FAIL]);
    expect(socket.isClosed).toBe(true);
  });

  it('comes soon after a message that stays without an answer', async () => {
    const { client, say, reasons, heard } = link();
    void client.send({ type: 'request', status: 'on' });
    await vi.advanceTimersByTimeAsync(1000);
    say({ type: 'status', status: 'on' });
    await vi.advanceTimersByTimeAsync(5000);
    expect(heard.map(({ type }) => type)).toEqual(['request']);

    void client.send({ type: 'request', status: 'off' });
    await vi.advanceTimersByTimeAsync(1500);
    void client.send({ type: 'request', status: 'on' });
    await vi.advanceTimersByTimeAsync(500);
    expect(heard.at(-1)?.type).toBe('ping');
    expect(reasons()).toEqual([]);
    await vi.advanceTimersByTimeAsync(1000);
    expect(reasons()).toEqual([DisconnectReason.PING_FAIL]);
  });

  it('leaves a press that nobody has answered to the cloud', async () => {
    const { client, cloud } = link();
    void client.send({ type: 'request', status: 'on' });
    await vi.advanceTimersByTimeAsync(2900);
    expect(cloud.setDeviceState).not.toHaveBeenCalled();
    await vi.advanceTimersByTimeAsync(100);
    expect(cloud.setDeviceState.mock.calls).toEqual([['c', { payload: { type: 'request', status: 'on' } }]]);
  });

  it('never comes for a slow device, nor while the app stands still', async () => {
    const { client, say, reasons, heard } = link();
    const answers: Record<string, DeviceMessage> = {
      request: { type: 'status', status: 'on' },
      ping: { type: 'pong' },
    };
    let answered = 0;
    const answering = setInterval(() => {
      const message = heard[answered];
      if (message) say(answers[String(message.type)]!);
      if (message) answered++;
    }, 2500);
    for (let press = 0; press < 4; press++) {
      void client.send({ type: 'request', status: 'on', press });
      await vi.advanceTimersByTimeAsync(4000);
    }
    await vi.advanceTimersByTimeAsync(30_000);
    expect(heard).toHaveLength(answered);
    const said = heard.length;
    await vi.advanceTimersByTimeAsync(30_000);
    expect(heard).toHaveLength(said);
    clearInterval(answering);

    void client.ping();
    vi.setSystemTime(Date.now() + 60_000);
    await vi.advanceTimersByTimeAsync(1000);
    say({ type: 'pong' });
    await vi.advanceTimersByTimeAsync(30_000);
    expect(reasons()).toEqual([]);
  });

  it('stops a ping that still waits', async () => {
    const { client, reasons } = link();
    void client.ping();
    client.disconnect({ disconnectReason: DisconnectReason.WIFI_SWITCH });
    await vi.advanceTimersByTimeAsync(5000);
    expect(reasons()[0]).toBe(DisconnectReason.WIFI_SWITCH);
    expect(reasons()).not.toContain(DisconnectReason.PING_FAIL);
  });

  it('is told when the socket breaks, and messages then take the route over the cloud', async () => {
    const { client, socket, cloud, reasons } = link({ device: vacuum });
    const done = vi.fn();
    client.onSuccess(done);
    socket.fail(new Error('read ECONNRESET'));
    expect(reasons()).toEqual([DisconnectReason.TCP_SOCKET_ERROR]);
    await client.send({ type: 'request', cleaning: 'on' });
    await client.send({ type: 'routine', action: 'list', id: '0' });
    await client.send({ type: 'factory_reset' });
    expect(cloud.setDeviceState.mock.calls).toEqual([
      ['c', { payload: { type: 'request', cleaning: 'on', action: 'set' } }],
    ]);
    expect(cloud.sendCommand.mock.calls).toEqual([
      ['c', { type: 'routine', action: 'list', id: '0', ts: 1000 }],
    ]);
    expect(done).toHaveBeenCalledOnce();
    expect(reasons().slice(1)).toEqual(Array(3).fill(DisconnectReason.TCP_SOCKET_CLOSED));
  });

  it('leaves the route over the cloud to a device that was registered there meanwhile', async () => {
    const { client, socket, cloud } = link({ device: { ...lamp, cloudDeviceId: undefined } });
    dispatch(deviceActions.addDevice(lamp));
    socket.fail(null);
    await client.send({ type: 'request', status: 'on' });
    expect(cloud.setDeviceState).toHaveBeenCalledWith('c', expect.anything());
  });

  it('comes at once when the device hangs up, and is told with the first reason', async () => {
    const { socket, reasons } = link();
    socket.fail(null);
    expect(reasons()).toEqual([DisconnectReason.TCP_SOCKET_CLOSED]);

    const other = link();
    other.client.disconnect({ disconnectReason: DisconnectReason.WIFI_SWITCH });
    expect(other.reasons()).toEqual([DisconnectReason.WIFI_SWITCH]);
  });

  it('comes two seconds after an order to update', async () => {
    const { client, heard, reasons } = link();
    const traced: unknown[] = [];
    const stop = onTrace((_tag, trace) => traced.push(trace));
    const url = 'http://127.0.10.2/image?token=secret';
    void client.updateFW(url);
    await vi.advanceTimersByTimeAsync(1999);
    expect(heard).toEqual([{ type: 'fw_update', url, ts: 1000 }]);
    expect(JSON.stringify(traced)).toContain('127.0.10.2/image');
    expect(JSON.stringify(traced)).not.toContain('secret');
    stop();
    expect(reasons()).toEqual([]);
    await vi.advanceTimersByTimeAsync(1);
    expect(reasons()).toEqual([DisconnectReason.FW_UPDATE]);
  });

  it('is quiet once nobody holds the client: the last words leave, nothing more is reported', async () => {
    const { client, socket, heard, say, events, published, reasons } = link();
    void client.ping();
    void client.send({ type: 'factory_reset' });
    client.release();
    say({ type: 'status', status: 'on' });
    await settle();
    expect(heard.map(({ type }) => type)).toEqual(['ping', 'factory_reset']);
    expect(socket.isEnded).toBe(true);
    await vi.advanceTimersByTimeAsync(5000);
    expect(socket.isClosed).toBe(true);
    expect([events, published, reasons()]).toEqual([[], [], []]);
  });
});

describe('a device that sends nonsense', () => {
  it('loses the link when it holds another key, and comes back with the right one', async () => {
    const { say, socket, reasons, states } = link({
      device: { ...lamp, aesKey: aesKey.replace('2b', '2c') },
    });
    say({ type: 'status', status: 'on' });
    say({ type: 'status', status: 'off' });
    await settle();
    expect(reasons()).toEqual([DisconnectReason.ENCRYPTION_FAIL]);
    expect(socket.isClosed).toBe(true);
    expect(states()).toEqual([]);

    const next = link();
    next.say({ type: 'status', status: 'on' });
    await settle();
    expect(next.states()).toEqual([{ type: 'status', status: 'on' }]);
  });

  it('keeps the link over texts that are no messages', async () => {
    const { socket, say, reasons, states } = link();
    for (const text of ['{"type":', 'null', '[1]', '"Socket is closed', '']) socket.receive(envelope(text));
    socket.receive(envelope(new Uint8Array(3), PacketType.PING));
    socket.receive(envelope(new Uint8Array(3), 200 as PacketType));
    say({ type: 'status', status: 'on' });
    await settle();
    expect(reasons()).toEqual([]);
    expect(states()).toEqual([{ type: 'status', status: 'on' }]);
  });

  it('neither breaks nor stalls the app, whatever it sends', async () => {
    const rejections = vi.fn();
    process.on('unhandledRejection', rejections);
    const good = Buffer.from(
      bytes(
        from('device')
          .map((entry) => entry.bytes)
          .join(''),
      ),
    );
    for (let round = 0; round < 300; round++) {
      const { socket, reasons } = link();
      const stream = round % 3 === 0 ? randomBytes(randomInt(1, 2000)) : Buffer.from(good);
      for (let damage = 0; damage < round % 4; damage++) stream[randomInt(stream.length)] = randomInt(256);
      for (let at = 0; at < stream.length; ) {
        const next = at + randomInt(1, 200);
        socket.receive(stream.subarray(at, next));
        at = next;
      }
      await settle();
      // A link either still works or has been given up, once and for one reason.
      expect(reasons(), stream.toString('hex')).toEqual(
        socket.isClosed ? [DisconnectReason.ENCRYPTION_FAIL] : [],
      );
    }
    process.off('unhandledRejection', rejections);
    expect(rejections).not.toHaveBeenCalled();
  });
});

it('asks how the device is when it lives and has said nothing to a press', async () => {
  const { client, heard, say, cloud } = link();
  say({ type: 'status', status: 'off' });
  await settle();
  void client.send({ type: 'request', status: 'on' });
  await vi.advanceTimersByTimeAsync(2000);
  heard.length = 0;
  say({ type: 'pong' });
  await vi.advanceTimersByTimeAsync(1000);
  expect(heard).toEqual([{ type: 'request', ts: expect.any(Number) }]);
  expect(cloud.setDeviceState).not.toHaveBeenCalled();
});

it('asks once for the real state when the device refuses a new one', async () => {
  const { client, heard, say } = link();
  say({ type: 'status', status: 'off' });
  await settle();
  await client.send({ type: 'request', status: 'on' });
  heard.length = 0;
  for (let refusal = 0; refusal < 2; refusal++) {
    say({ type: 'error', error: 'too hot' });
    await settle();
  }
  expect(heard).toMatchObject([{ type: 'request' }]);
  expect(heard[0]).not.toHaveProperty('status');
});
