import { randomBytes } from 'node:crypto';
import { createSocket, type Socket as DatagramSocket } from 'node:dgram';
import { connect, type Socket } from 'node:net';
import type { DeviceState } from '../cloud/deviceLinks.ts';
import { explain } from '../server/listener.ts';
import type { Message } from './deviceProgram.ts';
import { EncryptedLink } from './encryptedLink.ts';
import { identOf } from './ident.ts';
import type { PhoneLink } from './linksAtHome.ts';
import type { SimulatedDevice } from './simulatedDevice.ts';

const PRESENCE_PORT = 2222;
const PHONE_PORT = 3333;
/** Reaches every socket of the machine that listens for broadcasts, and nothing outside it. */
const BROADCAST = '127.255.255.255';

const CALL_EVERY = 10_000;
const HANDSHAKE_LIMIT = 5000;

/**
 * The first generation does not wait to be called: when it hears that a phone is there, it
 * connects to it. It also calls out itself as long as no phone holds it.
 */
export class CallBackLink implements PhoneLink {
  #device: SimulatedDevice;
  #listener: DatagramSocket | null = null;
  #caller: DatagramSocket | null = null;
  #calling: NodeJS.Timeout | undefined;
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
    this.#caller = await open(this.#device.address, 0, (text, from) => {
      if (text === 'PMR-ACK') this.#connect(from);
    });
    this.#caller.setBroadcast(true);
    this.#call();
    this.#calling = setInterval(() => this.#call(), CALL_EVERY);
  }

  async unplug(): Promise<void> {
    clearInterval(this.#calling);
    for (const { socket } of this.#phones.values()) socket.destroy();
    this.#phones.clear();
    await Promise.all([this.#listener, this.#caller].map((socket) => socket && close(socket)));
    this.#listener = null;
    this.#caller = null;
  }

  report(change: DeviceState, asker: unknown): void {
    for (const { link } of this.#phones.values()) {
      if (link !== asker) link?.send({ type: 'statechange', ...change });
    }
  }

  #call(): void {
    if (this.#phones.size === 0 && !this.#device.atHome.faults.isFrozen) {
      this.#caller?.send('PMR-SYN', PRESENCE_PORT, BROADCAST);
    }
  }

  #connect(host: string): void {
    if (this.#phones.has(host) || this.#device.atHome.faults.isFrozen) return;
    const device = this.#device;
    const socket = connect({ host, port: PHONE_PORT, localAddress: device.address });
    const phone: { socket: Socket; link: EncryptedLink | null } = { socket, link: null };
    this.#phones.set(host, phone);
    let answered: Promise<void> = Promise.resolve();
    const giveUp = setTimeout(() => socket.destroy(), HANDSHAKE_LIMIT);

    socket.setNoDelay(true);
    socket.on('connect', () => {
      const link = new EncryptedLink({
        ident: identOf(device),
        aesKey: device.record.aesKey,
        drawHalf: () => randomBytes(8),
        send: (bytes) => socket.write(bytes),
        // One message after the other, each answered before the next is looked at.
        onMessage: (message: Message) => {
          device.phones.add(host);
          answered = answered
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
        if (phone.link?.isOpen) clearTimeout(giveUp);
      } catch {
        // Whoever cannot encrypt for this device has no business with it.
        socket.destroy();
      }
    });
    // A refused or broken connection is nothing special: the next call brings the two together.
    socket.on('error', () => {});
    socket.on('close', () => {
      clearTimeout(giveUp);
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
      reject(new Error(explain(error, 'A device of the first generation', `${address}:${port}`))),
    );
    socket.bind(port, address, () => {
      socket.removeAllListeners('error');
      socket.on('error', () => {});
      resolve(socket);
    });
  });
}

const close = (socket: DatagramSocket) => new Promise<void>((resolve) => socket.close(() => resolve()));
