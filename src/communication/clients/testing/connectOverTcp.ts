import { vi } from 'vitest';
import type { DeviceRecord } from '#/devices/devicesSlice';
import { createVacuum, createWhiteLamp } from '#/devices/testing/deviceRecords';
import { EncryptedLink } from '../../../../simulated-home/devices/encryptedLink';
import type { DeviceMessage } from '../../messages/deviceMessage';
import { ClientVariants, type LocalTcpClientOptions } from '../clientOptions';
import { LocalTcpClient } from '../LocalTcpClient';
import { createFakeSocket } from './fakeSocket';
import { conversation } from './recordedConversation';
import { recordReports } from './recordReports';

const { aesKey, phoneHalf, deviceHalf, handshakePacket } = conversation;

export const lamp = createWhiteLamp('lamp', { cloudDeviceId: 'cloud-lamp', aesKey });
export const vacuum = createVacuum('vacuum', { cloudDeviceId: 'cloud-vacuum', aesKey });

/**
 * Connects a client to a simulated device over an encrypted link, with fake timers. The device doesn't share the app's
 * protocol code. The handshake is over.
 */
export function connectOverTcp(record: DeviceRecord, options: Partial<LocalTcpClientOptions> = {}) {
  const device = simulateDevice();
  const socket = createFakeSocket(device.receive);
  const { callbacks, ...reports } = recordReports();
  const onDisconnect = vi.fn<LocalTcpClientOptions['onDisconnect']>();
  const cloud = {
    sendCommand: vi.fn(async () => ({ type: 'success' })),
    setDeviceState: vi.fn(async () => {}),
  };
  const client = new LocalTcpClient({
    variant: ClientVariants.LOCAL_TCP,
    device: record,
    nativeClient: socket,
    ...callbacks,
    onDisconnect,
    fallBackApi: cloud,
    ipAddress: '127.0.20.1',
    initialSendingIV: Buffer.concat([phoneHalf, deviceHalf]),
    initialReceivingIV: Buffer.concat([deviceHalf, phoneHalf]),
    ...options,
  });
  reports.events.length = 0; // discards the slot status that every new client reports

  /** Sends messages from the device at the same moment, and lets the app process them. */
  async function sendFromDevice(...messages: DeviceMessage[]): Promise<void> {
    for (const message of messages) socket.receive(device.encrypt(message));
    await vi.advanceTimersByTimeAsync(0);
  }

  return {
    client,
    socket,
    cloud,
    ...reports,
    /** The messages that the device has received. */
    received: device.received,
    sendFromDevice,
    /** Makes the device answer its messages slowly, one after the other. */
    answerOneMessageEvery(milliseconds: number): void {
      let answered = 0;
      setInterval(() => {
        const message = device.received[answered];
        if (!message) return;
        answered++;
        const answer = message.type === 'ping' ? { type: 'pong' } : { type: 'status', status: 'on' };
        socket.receive(device.encrypt(answer));
      }, milliseconds);
    },
    /** Returns the reasons that the client has given for the end of its link. */
    disconnectReasons: () => onDisconnect.mock.calls.map(([, given]) => given?.disconnectReason),
  };
}

/** Simulates a device after the handshake of the recorded conversation. */
function simulateDevice() {
  const received: DeviceMessage[] = [];
  let packet: Uint8Array = new Uint8Array();
  const link = new EncryptedLink({
    ident: {},
    aesKey,
    createIvHalf: () => deviceHalf,
    send: (bytes) => {
      packet = bytes;
    },
    onMessage: (message) => received.push(message),
  });
  link.receive(handshakePacket);
  return {
    received,
    receive: (bytes: Uint8Array) => link.receive(Buffer.from(bytes)),
    encrypt(message: DeviceMessage): Uint8Array {
      link.send(message);
      return packet;
    },
  };
}
