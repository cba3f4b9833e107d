import { createSocket, type Socket } from 'node:dgram';
import type { DeviceState } from '../cloud/deviceLinks.ts';
import type { PhoneLink } from './linksAtHome.ts';
import { findProduct } from './products.ts';
import type { SimulatedDevice } from './simulatedDevice.ts';

const DEFAULT_PORT = 65_501;
/** Colours arrive twelve times a second, which is too often to log all of them. */
const LOG_INTERVAL_MS = 2000;
/** Fields whose change makes the device show its own colours instead of the music's. */
const OWN_LIGHT_FIELDS = ['external', 'status', 'mode', 'color', 'temperature', 'active_scene'];

export const canFollowMusic = ({ productId }: SimulatedDevice): boolean =>
  'external' in findProduct(productId).behaviour.writableFields;

/** Receives the colours of the music over the network while the device is set to follow them. */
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
    // If the port is in use, the device still works, but can't follow the music.
    socket.on('error', (error) =>
      this.#log(`${this.#device.name}: cannot receive music colours. ${error.message}`),
    );
    socket.on('message', (bytes, { address }) => this.#receiveColor(bytes, address));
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
    if (OWN_LIGHT_FIELDS.some((key) => key in change)) this.#device.musicColor = null;
    if (!('external' in change) || !this.#device.atHome.connected) return;
    void this.unplug();
    void this.plugIn();
  }

  #receiveColor(bytes: Buffer, from: string): void {
    // Broadcasts on loopback reach all homes on this machine, so colours from unknown phones are ignored.
    if (!this.#device.phones.has(from) || this.#device.atHome.faults.isFrozen) return;
    if (bytes.length !== 5 || bytes[0] !== 2 || bytes[1] !== 5) return;
    this.#device.journal.add({ via: 'udp', what: 'music', body: [...bytes] });
    this.#device.musicColor = `#${bytes.toString('hex', 2)}`;
    if (Date.now() - this.#loggedAt < LOG_INTERVAL_MS) return;
    this.#loggedAt = Date.now();
    this.#log(`${this.#device.name}: follows the music, ${this.#device.musicColor}`);
  }
}
