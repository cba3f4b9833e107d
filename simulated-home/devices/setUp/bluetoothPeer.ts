import { type AddressInfo, createServer, type Server, type Socket } from 'node:net';
import { createInterface } from 'node:readline';
import { z } from 'zod';
import type { BluetoothAnswer, BluetoothRequest, NearbyDevice } from '../../../phone/homeRequests.ts';
import type { WifiNetworks } from '../../wireless/wifiNetworks.ts';
import { fullIdentOf } from '../ident.ts';
import type { Join, OwnerlessDevice } from './ownerlessDevice.ts';
import { BackendHost, provisioningFields } from './provisioningFields.ts';

/** The password with which phones get access over Bluetooth. It is the same for all devices of the maker. */
export const PROOF_OF_POSSESSION = 'mofu7305';

/** The status numbers by which a phone's Bluetooth module reports the progress of the setup. */
const Step = { applied: 3, completed: 5, failed: 6 } as const;

const CustomData = z.object({ ...provisioningFields, backend_host: BackendHost });

/**
 * The Bluetooth interface of a new device. It advertises the device until a phone connects, and only accepts one phone
 * at a time.
 */
export class BluetoothPeer {
  #device: OwnerlessDevice;
  #wifiNetworks: WifiNetworks;
  #join: Join;
  #server: Server | null = null;
  #phone: Socket | null = null;
  #data: z.infer<typeof CustomData> | null = null;

  constructor(device: OwnerlessDevice, wifiNetworks: WifiNetworks, join: Join) {
    this.#device = device;
    this.#wifiNetworks = wifiNetworks;
    this.#join = join;
  }

  get advertisement(): NearbyDevice | null {
    if (!this.#server?.listening || this.#phone) return null;
    const { hostName, address } = this.#device;
    const { port } = this.#server.address() as AddressInfo;
    return { name: hostName, serviceUuid: uuidOf(hostName), address, port };
  }

  async open(): Promise<void> {
    this.stopAdvertising();
    const server = createServer((socket) => this.#handleConnection(socket));
    this.#server = server;
    await new Promise<void>((resolve, reject) => {
      server.once('error', reject);
      server.listen(0, this.#device.address, resolve);
    });
  }

  stopAdvertising(): void {
    this.#server?.close();
    this.#server = null;
  }

  close(): void {
    this.stopAdvertising();
    this.#phone?.destroy();
    this.#data = null;
  }

  #handleConnection(socket: Socket): void {
    if (this.#phone) return void socket.destroy();
    this.#phone = socket;
    const send = (answer: BluetoothAnswer) => {
      if (!socket.destroyed) socket.write(`${JSON.stringify(answer)}\n`);
    };
    socket.on('error', () => {}); // handled by "close", which follows
    socket.on('close', () => {
      if (this.#phone === socket) this.#phone = null;
    });
    const lines = createInterface(socket);
    lines.on('error', () => {}); // already handled on the socket
    lines.on('line', async (line) => {
      const request: BluetoothRequest = JSON.parse(line);
      const { id } = request;
      try {
        if (request.proof !== PROOF_OF_POSSESSION) throw new Error('The proof of possession is wrong');
        const answer = await this.#answer(request, send);
        if (answer !== undefined) send({ id, answer });
      } catch (error) {
        send({ id, error: (error as Error).message });
      }
    });
  }

  /** Resolves to undefined if a simulated fault prevents the answer. */
  async #answer(request: BluetoothRequest, send: (answer: BluetoothAnswer) => void): Promise<unknown> {
    const device = this.#device;
    const what = request.ask === 'data' ? request.endpoint : request.ask;
    const body = bodyOf(request);
    device.journal.add({ via: 'bluetooth', what, body });
    const fault = await device.faults.applyTo(what);
    if (fault?.silent) return undefined;
    if (fault?.status !== undefined) throw new Error(`Failure ${fault.status}`);
    if (fault?.body !== undefined) return JSON.stringify(fault.body);

    if (request.ask === 'provision') {
      void this.#provision(request, send);
      return '';
    }
    switch (what) {
      case 'pmr-id':
        return JSON.stringify({ ident: fullIdentOf(device) });
      case 'pmr-data':
        this.#data = CustomData.parse(body);
        return '';
      case 'pmr-ip':
        return JSON.stringify({ ip: device.connected ? device.address : 'not connected' });
      case 'networks':
        return this.#wifiNetworks.listForDevice();
      default:
        throw new Error(`There is no endpoint "${what}"`);
    }
  }

  async #provision(
    { ssid, password }: { ssid: string; password: string },
    send: (answer: BluetoothAnswer) => void,
  ): Promise<void> {
    if (!this.#data) return send({ provisioning: Step.failed });
    send({ provisioning: Step.applied });
    const { aes_key: aesKey, access_token: accessToken, timezone } = this.#data;
    const hasJoined = await this.#join({ ssid, password, aesKey, accessToken, timezone });
    send({ provisioning: hasJoined ? Step.completed : Step.failed });
  }
}

/** Returns a request's content for the journal. Setup data is parsed, so that the journal contains its fields. */
function bodyOf(request: BluetoothRequest): unknown {
  if (request.ask === 'networks') return undefined;
  if (request.ask === 'provision') return { ssid: request.ssid, password: request.password };
  return request.endpoint === 'pmr-data' ? JSON.parse(request.text) : request.text;
}

/** A phone's scan distinguishes devices by this UUID. */
function uuidOf(name: string): string {
  const digits = Buffer.from(name).toString('hex').padEnd(32, '0').slice(0, 32);
  return digits.replace(/^(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-');
}
