import { randomBytes } from 'node:crypto';
import { createSocket, type Socket as DatagramSocket } from 'node:dgram';
import { connect, type Socket } from 'node:net';
import type { DeviceState } from '../cloud/deviceLinks.ts';
import { explainListenError } from '../server/listener.ts';
import type { Message } from './deviceProgram.ts';
import { EncryptedLink } from './encryptedLink.ts';
import { identOf } from './ident.ts';
import type { PhoneLink } from './linksAtHome.ts';
import type { SimulatedDevice } from './simulatedDevice.ts';

const PRESENCE_PORT = 2222;
const PHONE_PORT = 3333;
/** The loopback broadcast address. It reaches all listening sockets on this machine, and none outside it. */
const BROADCAST_ADDRESS = '127.255.255.255';

const BROADCAST_INTERVAL_MS = 10_000;
const HANDSHAKE_TIMEOUT_MS = 5000;

/**
 * The link of first-generation devices, which connect to the phone instead of the other way round. When a phone
 * broadcasts a device's id, that device connects to the phone. While no phone is connected, the device sends broadcasts
 * as well, so that phones can answer.
 */
export class CallBackLink implements PhoneLink {
  #device: SimulatedDevice;
  #listener: DatagramSocket | null = null;
  #broadcaster: DatagramSocket | null = null;
  #broadcastTimer: NodeJS.Timeout | undefined;
  #phones = new Map<string, { socket: Socket; link: EncryptedLink | null }>();

  constructor(device: SimulatedDevice) {
    this.#device = device;
  }

  async plugIn(): Promise<void> {
    this.#listener = await open('0.0.0.0', PRESENCE_PORT, (text, from) => {
      const [token, ids = ''] = text.split(';');
      this.#device.journal.add({ via: 'udp', what: token ?? '', body: text });
      if (token === 'PMR-SYN' && ids.split(',').includes(this.#device.deviceId)) this.#connect(from);
    });
    this.#broadcaster = await open(this.#device.address, 0, (text, from) => {
      if (text === 'PMR-ACK') this.#connect(from);
    });
    this.#broadcaster.setBroadcast(true);
    this.#broadcast();
    this.#broadcastTimer = setInterval(() => this.#broadcast(), BROADCAST_INTERVAL_MS);
  }

  async unplug(): Promise<void> {
    clearInterval(this.#broadcastTimer);
    for (const { socket } of this.#phones.values()) socket.destroy();
    this.#phones.clear();
    await Promise.all([this.#listener, this.#broadcaster].map((socket) => socket && close(socket)));
    this.#listener = null;
    this.#broadcaster = null;
  }

  report(change: DeviceState, requester: unknown): void {
    for (const { link } of this.#phones.values()) {
      if (link !== requester) link?.send({ type: 'statechange', ...change });
    }
  }

  #broadcast(): void {
    if (this.#phones.size === 0 && !this.#device.atHome.faults.isFrozen) {
      this.#broadcaster?.send('PMR-SYN', PRESENCE_PORT, BROADCAST_ADDRESS);
    }
  }

  #connect(host: string): void {
    if (this.#phones.has(host) || this.#device.atHome.faults.isFrozen) return;
    const device = this.#device;
    const socket = connect({ host, port: PHONE_PORT, localAddress: device.address });
    const phone: { socket: Socket; link: EncryptedLink | null } = { socket, link: null };
    this.#phones.set(host, phone);
    let lastAnswer: Promise<void> = Promise.resolve();
    const timeout = setTimeout(() => socket.destroy(), HANDSHAKE_TIMEOUT_MS);

    socket.setNoDelay(true);
    socket.on('connect', () => {
      const link = new EncryptedLink({
        ident: identOf(device),
        aesKey: device.record.aesKey,
        createIvHalf: () => randomBytes(8),
        send: (bytes) => socket.write(bytes),
        // Messages are handled one at a time and answered in order.
        onMessage: (message: Message) => {
          device.phones.add(host);
          lastAnswer = lastAnswer
            .then(async () => {
              const answer = await device.receive(message, 'tcp', link);
              if (answer && !socket.destroyed) link.send(answer);
            })
            .catch((error: Error) => {
              console.error(`${device.name}: ${error.stack}`);
              socket.destroy();
            });
        },
      });
      phone.link = link;
    });
    socket.on('data', (chunk) => {
      try {
        phone.link?.receive(chunk);
        if (phone.link?.isOpen) clearTimeout(timeout);
      } catch {
        // The message can't be decrypted, so the phone doesn't have this device's key.
        socket.destroy();
      }
    });
    // Connection errors can be ignored, because the next broadcast leads to a new connection.
    socket.on('error', () => {});
    socket.on('close', () => {
      clearTimeout(timeout);
      if (this.#phones.get(host) === phone) this.#phones.delete(host);
    });
  }
}

function open(
  address: string,
  port: number,
  onText: (text: string, from: string) => void,
): Promise<DatagramSocket> {
  return new Promise((resolve, reject) => {
    const socket = createSocket({ type: 'udp4', reuseAddr: true });
    socket.on('message', (bytes, from) => onText(bytes.toString('utf8'), from.address));
    socket.once('error', (error) =>
      reject(new Error(explainListenError(error, 'A device of the first generation', `${address}:${port}`))),
    );
    socket.bind(port, address, () => {
      socket.removeAllListeners('error');
      socket.on('error', () => {});
      resolve(socket);
    });
  });
}

const close = (socket: DatagramSocket) => new Promise<void>((resolve) => socket.close(() => resolve()));
