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

/** Creates a client and a simulated device at the other end of its socket. The device doesn't share the app's code. */
function link(options: Partial<LocalTcpClientOptions> = {}) {
  const received: DeviceMessage[] = [];
  const events: ClientEvent[] = [];
  const published: unknown[] = [];
  const toApp: Uint8Array[] = [];
  const device = new EncryptedLink({
    ident: {},
    aesKey,
    createIvHalf: () => Buffer.from(bytes(deviceHalf!.half!)),
    send: (packet) => void toApp.push(packet),
    onMessage: (message) => received.push(message),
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
  events.length = 0; // discards the slot status that every new client reports
  return {
    client,
    socket,
    received,
    events,
    published,
    cloud,
    reasons: () => onDisconnect.mock.calls.map(([, given]) => given.disconnectReason),
    states: () => events.flatMap(({ payload }) => ('state' in payload ? payload.state : [])),
    /** Sends a message from the device. */
    sendFromDevice(message: DeviceMessage) {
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
  it('sends the recorded packets byte for byte', async () => {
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

  it('reads messages however the stream is split', async () => {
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

  it('accepts plain messages only after the device has proved its identity', async () => {
    const onAuthenticated = vi.fn();
    const { socket, sendFromDevice, states } = link({ onAuthenticated });
    const plain = envelope(JSON.stringify({ type: 'status', status: 'plain' }));
    socket.receive(plain);
    // Decryption with a wrong key can result in valid JSON by chance.
    sendFromDevice(12 as never);
    await settle();
    expect(states()).toEqual([]);
    expect(onAuthenticated).not.toHaveBeenCalled();
    sendFromDevice({ type: 'status', status: 'secret' });
    socket.receive(plain);
    await settle();
    expect(states()).toMatchObject([{ status: 'secret' }, { status: 'plain' }]);
    expect(onAuthenticated).toHaveBeenCalledTimes(1);
  });

  it('keeps messages in order, and sends one that is too long through the cloud', async () => {
    const { client, received, cloud, reasons } = link();
    const long = { type: 'request', action: 'reset', text: 'x'.repeat(70_000) };
    await Promise.all([
      ...Array.from({ length: 20 }, (_, count) => client.send({ type: 'request', action: 'reset', count })),
      client.send(long),
      client.send({ type: 'request', action: 'reset', count: 20 }),
    ]);
    expect(received.map(({ count }) => count)).toEqual(Array.from({ length: 21 }, (_, count) => count));
    expect(cloud.setDeviceState.mock.calls).toEqual([['c', { payload: long }]]);
    expect(reasons()).toEqual([]);
  });

  it('removes whitespace that the device can’t parse', async () => {
    const { client, received } = link();
    await client.send({ type: 'geo', timezone: 'a\u00a0b\u2003c\td e\ufeff' });
    expect(received).toEqual([{ type: 'geo', timezone: 'abc\td e', ts: 1000 }]);
  });
});

describe('a client', () => {
  it.each([
    ['to a lamp unchanged', lamp, { type: 'request', status: 'on' }, { type: 'request', status: 'on' }],
    [
      'to the vacuum with an action',
      vacuum,
      { type: 'request', cleaning: 'on' },
      { type: 'request', cleaning: 'on', action: 'set' },
    ],
    [
      'with the action that it already has',
      vacuum,
      { type: 'request', action: 'reset', filter: true },
      { type: 'request', action: 'reset', filter: true },
    ],
  ])('shows a state, then sends it %s', async (_, device, message, sent) => {
    const { client, received, states, published } = link({ device });
    const sending = client.send(message);
    // The app shows the new state before anything is sent.
    expect(states()).toEqual([message]);
    expect(published).toEqual([
      { customerId: 'customer', deviceState: [{ deviceId: 'lamp', state: message }] },
    ]);
    await sending;
    expect(received).toEqual([{ ...sent, ts: 1000 }]);
    expect(client.getLatestSendCommandTimeStamp()).toBe(1000);
  });

  it('requests the state, from the vacuum with an action', async () => {
    for (const device of [lamp, vacuum]) {
      const { client, received } = link({ device });
      await client.request();
      expect(received).toEqual([{ type: 'request', ...(device === vacuum && { action: 'get' }), ts: 1000 }]);
    }
  });

  it('sends a transition time of 0, and can show a state without sending it', async () => {
    const { client, received, states } = link();
    await client.send({ type: 'request', status: 'off' }, { isOptimisticOnly: true });
    await client.send({ type: 'request', status: 'on' }, { transitionTime: 0 });
    expect(states()).toMatchObject([{ status: 'off' }, { status: 'on' }]);
    expect(received).toEqual([{ type: 'request', status: 'on', transitionTime: 0, ts: 1000 }]);
  });

  it('shows a scene that plays at once, but no other routine command', async () => {
    const { client, states, published, received } = link();
    const scene = { type: 'routine', action: 'routine_run', id: '0', scene: '117', commands: 's 1;' };
    await client.send({ ...scene, action: 'delete' });
    await client.send({ ...scene, id: '201' });
    expect(states()).toEqual([]);
    await client.send({ ...scene });
    expect(states()).toEqual([{ ...scene, active_scene: '117', mode: 'cmd' }]);
    expect(published).toMatchObject([{ deviceState: [{ state: scene }] }]);
    expect(received).toHaveLength(3);
  });

  it.each([
    ['2', 14],
    ['3', 4],
  ])('publishes states and counts free slots, on revision %s', async (hardwareRevision, openSlotCount) => {
    const { sendFromDevice, events, published } = link({ device: { ...lamp, hardwareRevision } });
    sendFromDevice({ type: 'slot_count', max: 16, used: 2 });
    sendFromDevice({ type: 'statechange', status: 'on' });
    await settle();
    expect(events.map(({ payload }) => payload)).toEqual([
      { localDeviceId: 'lamp', openSlotCount },
      { localDeviceId: 'lamp', state: { type: 'statechange', status: 'on' } },
    ]);
    expect(published).toHaveLength(1);
  });

  it('settles commands one by one', async () => {
    const lists = vi.fn();
    const { client, sendFromDevice } = link({ onRoutineListChange: lists });
    const [first, second, third, error, laterError] = [vi.fn(), vi.fn(), vi.fn(), vi.fn(), vi.fn()];
    client.onSuccess(first);
    client.onSuccess(second);
    expect(first).toHaveBeenCalledOnce();
    client.onError(error);
    client.onError(laterError);
    sendFromDevice({ type: 'success', error: null });
    sendFromDevice({ type: 'success' });
    await settle();
    expect(second).toHaveBeenCalledOnce();
    expect(laterError).not.toHaveBeenCalled();
    client.onSuccess(third);
    sendFromDevice({ type: 'routine_list', routines: [{ id: 7 }] });
    sendFromDevice({ type: 'error', error: 'full' });
    await settle();
    expect(third).toHaveBeenCalledOnce();
    expect(lists.mock.calls).toEqual([['lamp', [{ id: 7 }]]]);
    expect(error).not.toHaveBeenCalled();
    expect(laterError.mock.calls).toEqual([['full']]);
  });
});

describe('the end of a link', () => {
  it('comes one second after the last unanswered ping', async () => {
    const { client, sendFromDevice, reasons, socket } = link();
    void client.ping();
    await vi.advanceTimersByTimeAsync(500);
    void client.ping();
    await vi.advanceTimersByTimeAsync(900);
    sendFromDevice({ type: 'pong' });
    await vi.advanceTimersByTimeAsync(5000);
    expect(reasons()).toEqual([]);
    void client.ping();
    await vi.advanceTimersByTimeAsync(1000);
    expect(reasons()).toEqual([DisconnectReason.PING_FAIL]);
    expect(socket.isClosed).toBe(true);
  });

  it('comes soon after an unanswered message', async () => {
    const { client, sendFromDevice, reasons, received } = link();
    void client.send({ type: 'request', status: 'on' });
    await vi.advanceTimersByTimeAsync(1000);
    sendFromDevice({ type: 'status', status: 'on' });
    await vi.advanceTimersByTimeAsync(5000);
    expect(received.map(({ type }) => type)).toEqual(['request']);

    void client.send({ type: 'request', status: 'off' });
    await vi.advanceTimersByTimeAsync(1500);
    void client.send({ type: 'request', status: 'on' });
    await vi.advanceTimersByTimeAsync(500);
    expect(received.at(-1)?.type).toBe('ping');
    expect(reasons()).toEqual([]);
    await vi.advanceTimersByTimeAsync(1000);
    expect(reasons()).toEqual([DisconnectReason.PING_FAIL]);
  });

  it('resends an unanswered command through the cloud', async () => {
    const { client, cloud } = link();
    void client.send({ type: 'request', status: 'on' });
    await vi.advanceTimersByTimeAsync(2900);
    expect(cloud.setDeviceState).not.toHaveBeenCalled();
    await vi.advanceTimersByTimeAsync(100);
    expect(cloud.setDeviceState.mock.calls).toEqual([['c', { payload: { type: 'request', status: 'on' } }]]);
  });

  it('is not caused by a slow device or a suspended app', async () => {
    const { client, sendFromDevice, reasons, received } = link();
    const answers: Record<string, DeviceMessage> = {
      request: { type: 'status', status: 'on' },
      ping: { type: 'pong' },
    };
    let answered = 0;
    const answering = setInterval(() => {
      const message = received[answered];
      if (message) sendFromDevice(answers[String(message.type)]!);
      if (message) answered++;
    }, 2500);
    for (let press = 0; press < 4; press++) {
      void client.send({ type: 'request', status: 'on', press });
      await vi.advanceTimersByTimeAsync(4000);
    }
    await vi.advanceTimersByTimeAsync(30_000);
    expect(received).toHaveLength(answered);
    const count = received.length;
    await vi.advanceTimersByTimeAsync(30_000);
    expect(received).toHaveLength(count);
    clearInterval(answering);

    void client.ping();
    vi.setSystemTime(Date.now() + 60_000);
    await vi.advanceTimersByTimeAsync(1000);
    sendFromDevice({ type: 'pong' });
    await vi.advanceTimersByTimeAsync(30_000);
    expect(reasons()).toEqual([]);
  });

  it('cancels a pending ping', async () => {
    const { client, reasons } = link();
    void client.ping();
    client.disconnect({ disconnectReason: DisconnectReason.WIFI_SWITCH });
    await vi.advanceTimersByTimeAsync(5000);
    expect(reasons()[0]).toBe(DisconnectReason.WIFI_SWITCH);
    expect(reasons()).not.toContain(DisconnectReason.PING_FAIL);
  });

  it('is reported if the socket fails, and messages are then sent through the cloud', async () => {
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

  it('leaves the cloud as a route, even if the device was registered later', async () => {
    const { client, socket, cloud } = link({ device: { ...lamp, cloudDeviceId: undefined } });
    dispatch(deviceActions.addDevice(lamp));
    socket.fail(null);
    await client.send({ type: 'request', status: 'on' });
    expect(cloud.setDeviceState).toHaveBeenCalledWith('c', expect.anything());
  });

  it('is reported only once, with the first reason', async () => {
    const { socket, reasons } = link();
    socket.fail(null);
    expect(reasons()).toEqual([DisconnectReason.TCP_SOCKET_CLOSED]);

    const other = link();
    other.client.disconnect({ disconnectReason: DisconnectReason.WIFI_SWITCH });
    expect(other.reasons()).toEqual([DisconnectReason.WIFI_SWITCH]);
  });

  it('comes two seconds after an update command', async () => {
    const { client, received, reasons } = link();
    const traced: unknown[] = [];
    const stop = onTrace((_tag, trace) => traced.push(trace));
    const url = 'http://127.0.10.2/image?token=secret';
    void client.updateFW(url);
    await vi.advanceTimersByTimeAsync(1999);
    expect(received).toEqual([{ type: 'fw_update', url, ts: 1000 }]);
    expect(JSON.stringify(traced)).toContain('127.0.10.2/image');
    expect(JSON.stringify(traced)).not.toContain('secret');
    stop();
    expect(reasons()).toEqual([]);
    await vi.advanceTimersByTimeAsync(1);
    expect(reasons()).toEqual([DisconnectReason.FW_UPDATE]);
  });

  it('is not reported by a released client, which still sends its last messages', async () => {
    const { client, socket, received, sendFromDevice, events, published, reasons } = link();
    void client.ping();
    void client.send({ type: 'factory_reset' });
    client.release();
    sendFromDevice({ type: 'status', status: 'on' });
    await settle();
    expect(received.map(({ type }) => type)).toEqual(['ping', 'factory_reset']);
    expect(socket.isEnded).toBe(true);
    await vi.advanceTimersByTimeAsync(5000);
    expect(socket.isClosed).toBe(true);
    expect([events, published, reasons()]).toEqual([[], [], []]);
  });
});

describe('a device that sends invalid data', () => {
  it('loses its link if it has the wrong key, and can reconnect with the right one', async () => {
    const { sendFromDevice, socket, reasons, states } = link({
      device: { ...lamp, aesKey: aesKey.replace('2b', '2c') },
    });
    sendFromDevice({ type: 'status', status: 'on' });
    sendFromDevice({ type: 'status', status: 'off' });
    await settle();
    expect(reasons()).toEqual([DisconnectReason.ENCRYPTION_FAIL]);
    expect(socket.isClosed).toBe(true);
    expect(states()).toEqual([]);

    const next = link();
    next.sendFromDevice({ type: 'status', status: 'on' });
    await settle();
    expect(next.states()).toEqual([{ type: 'status', status: 'on' }]);
  });

  it('keeps its link after invalid messages', async () => {
    const { socket, sendFromDevice, reasons, states } = link();
    for (const text of ['{"type":', 'null', '[1]', '"Socket is closed', '']) socket.receive(envelope(text));
    socket.receive(envelope(new Uint8Array(3), PacketType.PING));
    socket.receive(envelope(new Uint8Array(3), 200 as PacketType));
    sendFromDevice({ type: 'status', status: 'on' });
    await settle();
    expect(reasons()).toEqual([]);
    expect(states()).toEqual([{ type: 'status', status: 'on' }]);
  });

  it('can neither break nor stall the app', async () => {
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
      // Each link either still works, or was closed once, because of a decryption error.
      expect(reasons(), stream.toString('hex')).toEqual(
        socket.isClosed ? [DisconnectReason.ENCRYPTION_FAIL] : [],
      );
    }
    process.off('unhandledRejection', rejections);
    expect(rejections).not.toHaveBeenCalled();
  });
});

it('requests the state if the device answers a ping but not a command', async () => {
  const { client, received, sendFromDevice, cloud } = link();
  sendFromDevice({ type: 'status', status: 'off' });
  await settle();
  void client.send({ type: 'request', status: 'on' });
  await vi.advanceTimersByTimeAsync(2000);
  received.length = 0;
  sendFromDevice({ type: 'pong' });
  await vi.advanceTimersByTimeAsync(1000);
  expect(received).toEqual([{ type: 'request', ts: expect.any(Number) }]);
  expect(cloud.setDeviceState).not.toHaveBeenCalled();
});

it('requests the real state once if the device refuses a new one', async () => {
  const { client, received, sendFromDevice } = link();
  sendFromDevice({ type: 'status', status: 'off' });
  await settle();
  await client.send({ type: 'request', status: 'on' });
  received.length = 0;
  for (let refusal = 0; refusal < 2; refusal++) {
    sendFromDevice({ type: 'error', error: 'too hot' });
    await settle();
  }
  expect(received).toMatchObject([{ type: 'request' }]);
  expect(received[0]).not.toHaveProperty('status');
});
