import { type AddressInfo, createServer, type Server, type Socket } from 'node:net';
import { createInterface } from 'node:readline';
import { z } from 'zod';
import type { AirDevice, BluetoothAnswer, BluetoothRequest } from '../../../phone/homeQuestions.ts';
import type { Air } from '../../air/air.ts';
import { fullIdentOf } from '../ident.ts';
import { BackendHost, handOver } from './handOver.ts';
import type { Join, OwnerlessDevice } from './ownerlessDevice.ts';

/** The same for all devices of the maker. */
export const PROOF_OF_POSSESSION = 'mofu7305';

/** Steps of the provisioning, as a phone's module numbers them. */
const Step = { applied: 3, completed: 5, failed: 6 } as const;

const CustomData = z.object({ ...handOver, backend_host: BackendHost });

/** A new device's Bluetooth: it calls out until a phone connects, and talks to one phone at a time. */
export class BluetoothPeer {
  #device: OwnerlessDevice;
  #air: Air;
  #join: Join;
  #server: Server | null = null;
  #phone: Socket | null = null;
  #data: z.infer<typeof CustomData> | null = null;

  constructor(device: OwnerlessDevice, air: Air, join: Join) {
    this.#device = device;
    this.#air = air;
    this.#join = join;
  }

  get advertisement(): AirDevice | null {
    if (!this.#server?.listening || this.#phone) return null;
    const { hostName, address } = this.#device;
    const { port } = this.#server.address() as AddressInfo;
    return { name: hostName, serviceUuid: uuidOf(hostName), address, port };
  }

  async open(): Promise<void> {
    this.hide();
    const server = createServer((socket) => this.#talk(socket));
    this.#server = server;
    await new Promise<void>((resolve, reject) => {
      server.once('error', reject);
      server.listen(0, this.#device.address, resolve);
    });
  }

  hide(): void {
    this.#server?.close();
    this.#server = null;
  }

  close(): void {
    this.hide();
    this.#phone?.destroy();
    this.#data = null;
  }

  #talk(socket: Socket): void {
    if (this.#phone) return void socket.destroy();
    this.#phone = socket;
    const say = (answer: BluetoothAnswer) => {
      if (!socket.destroyed) socket.write(`${JSON.stringify(answer)}\n`);
    };
    socket.on('error', () => {}); // "close" follows
    socket.on('close', () => {
      if (this.#phone === socket) this.#phone = null;
    });
    const lines = createInterface(socket);
    lines.on('error', () => {}); // it repeats the socket's own
    lines.on('line', async (line) => {
      const request: BluetoothRequest = JSON.parse(line);
      const { id } = request;
      try {
        if (request.proof !== PROOF_OF_POSSESSION) throw new Error('The proof of possession is wrong');
        const answer = await this.#answer(request, say);
        if (answer !== undefined) say({ id, answer });
      } catch (error) {
        say({ id, error: (error as Error).message });
      }
    });
  }

  /** Undefined when it keeps silent. */
  async #answer(request: BluetoothRequest, say: (answer: BluetoothAnswer) => void): Promise<unknown> {
    const device = this.#device;
    const what = request.ask === 'data' ? request.endpoint : request.ask;
    const body = bodyOf(request);
    device.journal.add({ via: 'bluetooth', what, body });
    const fault = await device.faults.meet(what);
    if (fault?.silent) return undefined;
    if (fault?.status !== undefined) throw new Error(`Failure ${fault.status}`);
    if (fault?.body !== undefined) return JSON.stringify(fault.body);

    if (request.ask === 'provision') {
      void this.#provision(request, say);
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
        return this.#air.listForDevice();
      default:
        throw new Error(`There is no endpoint "${what}"`);
    }
  }

  async #provision(
    { ssid, password }: { ssid: string; password: string },
    say: (answer: BluetoothAnswer) => void,
  ): Promise<void> {
    if (!this.#data) return say({ provisioning: Step.failed });
    say({ provisioning: Step.applied });
    const { aes_key: aesKey, access_token: accessToken, timezone } = this.#data;
    const isIn = await this.#join({ ssid, password, aesKey, accessToken, timezone });
    say({ provisioning: isIn ? Step.completed : Step.failed });
  }
}

/** Data for the device is looked into, so that it stands in the journal by its fields. */
function bodyOf(request: BluetoothRequest): unknown {
  if (request.ask === 'networks') return undefined;
  if (request.ask === 'provision') return { ssid: request.ssid, password: request.password };
  return request.endpoint === 'pmr-data' ? JSON.parse(request.text) : request.text;
}

/** Its name in the form of a UUID: what the phone's scan tells devices apart by. */
function uuidOf(name: string): string {
  const digits = Buffer.from(name).toString('hex').padEnd(32, '0').slice(0, 32);
  return digits.replace(/^(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-');
}
