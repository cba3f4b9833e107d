import { vi } from 'vitest';
import type { DeviceRecord } from '#/devices/devicesSlice';
import { createWhiteLamp } from '#/devices/testing/records';
import { createEmitter } from '#/platform/emitter';
import type { TcpSocket } from '#/platform/tcp';
import recorded from '../../../../simulated-home/devices/encryptedExchange.json' with { type: 'json' };
import { EncryptedLink } from '../../../../simulated-home/devices/encryptedLink';
import type { DeviceMessage } from '../../messages/deviceMessage';
import { ClientVariants, type LocalTcpClientOptions } from '../clientOptions';
import { DisconnectReason } from '../disconnectReason';
import { LocalTcpClient } from '../LocalTcpClient';
import { simulateApp } from './simulateApp';

/**
 * A phone and a lamp were recorded while they sent each other messages. In the handshake, both sent their half of the
 * initialisation vectors. Everything after that is encrypted with the lamp's key.
 */
const { aesKey, exchange } = recorded;
const [, phoneHalf, deviceHalf, ...encryptedPackets] = exchange;
/** The packets after the handshake. `packets.test.ts` relies on their number and order. */
export const recordedPackets = encryptedPackets;

export const lamp = createWhiteLamp('lamp', { cloudDeviceId: 'cloud-lamp', aesKey });

/**
 * Connects a client to a simulated device over an encrypted link, with fake timers. The handshake is over, and was the
 * recorded one. The device doesn't share the app's protocol code. Creates a new, empty store.
 */
export function connectOverTcp(record: DeviceRecord, options: Partial<LocalTcpClientOptions> = {}) {
  const received: DeviceMessage[] = [];
  const socket = createSocket((bytes) => device.receive(Buffer.from(bytes)));
  const device = new EncryptedLink({
    ident: {},
    aesKey,
    createIvHalf: () => bytesOf(deviceHalf!.half!),
    send: (packet) => socket.receive(packet),
    onMessage: (message) => received.push(message),
  });
  device.receive(bytesOf(phoneHalf!.bytes));

  const { callbacks, fallBackApi, reports } = simulateApp();
  const onDisconnect = vi.fn<LocalTcpClientOptions['onDisconnect']>();
  const client = new LocalTcpClient({
    variant: ClientVariants.LOCAL_TCP,
    device: record,
    nativeClient: socket,
    ...callbacks,
    onDisconnect,
    fallBackApi,
    ipAddress: '127.0.20.1',
    initialSendingIV: bytesOf(phoneHalf!.half! + deviceHalf!.half!),
    initialReceivingIV: bytesOf(deviceHalf!.half! + phoneHalf!.half!),
    ...options,
  });
  reports.events.length = 0; // discards the slot status that every new client reports

  return {
    client,
    /** The device's end of the link. */
    device,
    socket,
    fallBackApi,
    ...reports,
    /** The messages that the device has received. */
    received,
    /** Sends messages from the device at the same moment, and lets the app process them. */
    async sendFromDevice(...messages: DeviceMessage[]): Promise<void> {
      for (const message of messages) device.send(message);
      await vi.advanceTimersByTimeAsync(0);
    },
    /** Returns the names of the reasons that the client has given for the end of its link. Other clients give none. */
    disconnectReasons: () =>
      onDisconnect.mock.calls.map(([, given]) => given && DisconnectReason[given.disconnectReason!]),
  };
}

/** Creates the phone's end of a connection without a network. */
function createSocket(onWrite: (bytes: Uint8Array) => void) {
  const data = createEmitter<[Uint8Array]>();
  const closing = createEmitter<[Error | null]>();
  const end = { address: '127.0.20.1', port: 1 };
  const socket = {
    ends: { local: end, remote: end },
    isClosed: false,
    /** Whether the app has ended the connection normally, after it had sent everything. */
    isEnded: false,
    /** What the app has sent, one entry for each packet. */
    written: [] as Uint8Array[],
    onData: data.listen,
    onClose: closing.listen,
    async write(bytes: Uint8Array) {
      await null; // as over a network, it takes a moment
      if (socket.isClosed || socket.isEnded) throw new Error('Socket is closed');
      socket.written.push(bytes);
      onWrite(bytes);
    },
    async end() {
      socket.isEnded = true;
    },
    destroy: () => socket.fail(null),

    /** Simulates data from the device. */
    receive: data.emit,
    /** Closes the connection from the device's side. The error is null for a normal end. */
    fail(error: Error | null) {
      if (socket.isClosed) return;
      socket.isClosed = true;
      closing.emit(error);
    },
  };
  return socket satisfies TcpSocket;
}

function bytesOf(hex: string): Buffer {
  return Buffer.from(hex, 'hex');
}
