import { createSocket, type Socket } from 'node:dgram';
import type { DeviceState } from '../cloud/deviceLinks.ts';
import type { PhoneLink } from './linksAtHome.ts';
import { findProduct } from './products.ts';
import type { SimulatedDevice } from './simulatedDevice.ts';

const DEFAULT_PORT = 65_501;
/** Colours come twelve times a second; nobody can read that. */
const LOG_EVERY = 2000;
/** A hand at the light, or a command, shows it in its own colours again. */
const OWN_LIGHT = ['external', 'status', 'mode', 'color', 'temperature', 'active_scene'];

export const canFollowMusic = ({ productId }: SimulatedDevice): boolean =>
  'external' in findProduct(productId).behaviour.writes;

/** Takes the colours of the music from the network while the device is told to follow them. */
export class MusicListener implements PhoneLink {
  #device: SimulatedDevice;
  #log: (line: string) => void;
  #socket: Socket | null = null;
  #loggedAt = 0;

  constructor(device: SimulatedDevice, log: (line: string) => void) {
    this.#device = device;
    this.#log = log;
  }

  async plugIn(): Promise<void> {
    const { mode, port } = (this.#device.state.external ?? {}) as { mode?: string; port?: number };
    if (mode !== 'EXT_UDP') return;
    const socket = createSocket({ type: 'udp4', reuseAddr: true });
    this.#socket = socket;
    // A port that is taken leaves the device without music, and well otherwise.
    socket.on('error', (error) => this.#log(`${this.#device.name}: cannot hear the music. ${error.message}`));
    socket.on('message', (bytes, { address }) => this.#take(bytes, address));
    await new Promise<void>((resolve) => {
      socket.once('listening', resolve).once('error', () => resolve());
      socket.bind(port || DEFAULT_PORT, '0.0.0.0');
    });
  }

  async unplug(): Promise<void> {
    this.#device.musicColor = null;
    this.#socket?.close();
    this.#socket = null;
  }

  report(change: DeviceState): void {
    if (OWN_LIGHT.some((key) => key in change)) this.#device.musicColor = null;
    if (!('external' in change) || !this.#device.atHome.connected) return;
    void this.unplug();
    void this.plugIn();
  }

  #take(bytes: Buffer, from: string): void {
    // Every home on the machine hears a broadcast on loopback.
    if (!this.#device.phones.has(from) || this.#device.atHome.faults.isFrozen) return;
    if (bytes.length !== 5 || bytes[0] !== 2 || bytes[1] !== 5) return;
    this.#device.journal.add({ via: 'udp', what: 'music', body: [...bytes] });
    this.#device.musicColor = `#${bytes.toString('hex', 2)}`;
    if (Date.now() - this.#loggedAt < LOG_EVERY) return;
    this.#loggedAt = Date.now();
    this.#log(`${this.#device.name}: follows the music, ${this.#device.musicColor}`);
  }
}
