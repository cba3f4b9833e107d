import { createSocket } from 'node:dgram';
import { createServer, type Socket } from 'node:net';
import { CipherChain } from '../devices/cipher.ts';
import { encodeFrame, FrameReader, FrameType } from '../devices/frames.ts';
import type { DeviceRecord } from '../householdRecords.ts';

type Message = Record<string, unknown>;

/** The phone's end of a connection to a device, for tests of the home. */
export interface PhoneConnection {
  /** Sends a message and resolves to the device's next one. */
  request(message: Message): Promise<Message>;
  /** Resolves to the device's next message. */
  next(): Promise<Message>;
  closed: Promise<void>;
}

/** Starts a phone without the app. It can call a device, let it connect and complete the handshake. */
export async function startBarePhone(address: string) {
  const waiting: ((socket: Socket) => void)[] = [];
  const sockets = new Set<Socket>();
  const server = createServer((socket) => {
    sockets.add(socket);
    const take = waiting.shift();
    if (take) take(socket);
    else socket.destroy();
  });
  await new Promise<void>((resolve) => server.listen(3333, address, resolve));
  const caller = createSocket({ type: 'udp4', reuseAddr: true });
  await new Promise<void>((resolve) => caller.bind(0, address, resolve));
  caller.setBroadcast(true);

  /** Resolves to the socket of the next device that connects. */
  const nextSocket = () => new Promise<Socket>((resolve) => waiting.push(resolve));

  return {
    /** Answers the device's own broadcasts, so that it connects. `acceptLamp` resolves to the connection. */
    async answerBroadcastsOf(device: DeviceRecord, deviceAddress: string) {
      const listener = createSocket({ type: 'udp4', reuseAddr: true });
      listener.on('message', (bytes, from) => {
        if (from.address !== deviceAddress || bytes.toString() !== 'PMR-SYN') return;
        caller.send('PMR-ACK', from.port, from.address);
      });
      await new Promise<void>((resolve) => listener.bind(2222, '127.255.255.255', resolve));
      const socket = nextSocket();
      return {
        async acceptLamp(): Promise<PhoneConnection> {
          const connected = await socket;
          listener.close();
          return performHandshake(connected, device);
        },
      };
    },
    /** Broadcasts the device's id, and waits until the device has connected. */
    async broadcastIdAndAccept(device: DeviceRecord): Promise<PhoneConnection> {
      const socket = nextSocket();
      caller.send(`PMR-SYN;ffffffffffff,${device.localDeviceId}`, 2222, '127.255.255.255');
      return performHandshake(await socket, device);
    },
    close() {
      caller.close();
      for (const socket of sockets) socket.destroy();
      return new Promise((resolve) => server.close(resolve));
    },
  };
}

function performHandshake(socket: Socket, { aesKey, localDeviceId }: DeviceRecord): Promise<PhoneConnection> {
  const half = Buffer.from('a1a2a3a4a5a6a7a8', 'hex');
  const reader = new FrameReader();
  const messages: Message[] = [];
  let wake = () => {};
  let sending: CipherChain;
  let receiving: CipherChain;

  async function next(): Promise<Message> {
    while (messages.length === 0) {
      await new Promise<void>((resolve) => {
        wake = resolve;
      });
    }
    return messages.shift()!;
  }
  const connection: PhoneConnection = {
    next,
    request(message) {
      socket.write(encodeFrame(FrameType.encrypted, sending.encrypt(JSON.stringify(message))));
      return next();
    },
    closed: new Promise((resolve) => socket.once('close', () => resolve())),
  };
  return new Promise((resolve, reject) => {
    socket.on('error', reject);
    socket.on('data', (chunk) => {
      for (const { type, payload } of reader.push(chunk)) {
        if (type === FrameType.plain) {
          const { ident } = JSON.parse(payload.toString());
          if (ident.unit_id !== localDeviceId)
            reject(new Error(`${ident.unit_id} connected instead of ${localDeviceId}`));
          socket.write(encodeFrame(FrameType.iv, half));
        } else if (type === FrameType.iv) {
          sending = new CipherChain(aesKey, Buffer.concat([half, payload]));
          receiving = new CipherChain(aesKey, Buffer.concat([payload, half]));
          resolve(connection);
        } else {
          messages.push(JSON.parse(receiving.decrypt(payload)));
          wake();
        }
      }
    });
  });
}
