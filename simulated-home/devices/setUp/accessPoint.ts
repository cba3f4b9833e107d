/*
 * Lets a phone set up a device that has no owner yet, over TLS on the device's own network. Each
 * connection collects its chunks into frames, and each frame holds a JSON message that is logged
 * and then either answered with the Wi-Fi networks in reach or checked as a configuration and
 * passed to `join`. A message that fails on the way closes the connection.
 */
import { createServer, type TLSSocket } from 'node:tls';
import { z } from 'zod';
import { createCertificate } from '../../server/createCertificate.ts';
import { Listener } from '../../server/listener.ts';
import type { WifiNetworks } from '../../wireless/wifiNetworks.ts';
import { encodeFrame, FrameReader, FrameType } from '../frames.ts';
import { fullIdentOf } from '../ident.ts';
import type { Join, OwnerlessDevice } from './ownerlessDevice.ts';
import { BackendHost, provisioningFields } from './provisioningFields.ts';

/** The password is the same for all Tovra devices. */
export const ACCESS_POINT_PASSWORD = '90731528';

const PORT = 2223;

const toHex = (text: string) => Buffer.from(text, 'utf8').toString('hex');
/**
 * Accepts an empty text or pairs of lower-case hex digits, as `toHex` writes them: '4869' becomes
 * 'Hi'. The pattern is needed because Buffer.from doesn't throw on invalid hex, but silently cuts
 * the text short.
 */
const HexText = z
  .string()
  .regex(/^([0-9a-f]{2})*$/)
  .transform((digits) => Buffer.from(digits, 'hex').toString('utf8'));

const Configuration = z.object({
  ...provisioningFields,
  type: z.literal('configure'),
  backend_url: BackendHost,
  ssid: HexText,
  password: HexText,
});

/** The Wi-Fi network that a new device opens, and the TLS server through which phones set up the device. */
export class AccessPoint {
  #device: OwnerlessDevice;
  #wifiNetworks: WifiNetworks;
  #join: Join;
  #listener: Listener | null = null;

  constructor(device: OwnerlessDevice, wifiNetworks: WifiNetworks, join: Join) {
    this.#device = device;
    this.#wifiNetworks = wifiNetworks;
    this.#join = join;
  }

  get isOpen(): boolean {
    return this.#listener?.isOpen ?? false;
  }

  async open(): Promise<void> {
    // The server and its certificate are created at the first opening. Later openings plug the
    // same listener in again.
    this.#listener ??= await this.#createListener();
    await this.#listener.plugIn();
  }

  async close(): Promise<void> {
    await this.#listener?.unplug();
  }

  async #createListener(): Promise<Listener> {
    const { name, address } = this.#device;
    const server = createServer(await createCertificate(address), (socket) => this.#handleConnection(socket));
    server.on('tlsClientError', () => {}); // ignores clients that don't use TLS
    return new Listener(name, server, address, PORT);
  }

  #handleConnection(socket: TLSSocket): void {
    // A chunk can hold part of a frame or several frames, so the reader has to outlive a single
    // 'data' event and belong to one connection.
    const reader = new FrameReader();
    socket.on('error', () => {}); // nothing to do, since the socket closes
    socket.on('data', async (chunk: Buffer) => {
      try {
        for (const { type, payload } of reader.push(chunk)) {
          if (type !== FrameType.plain) throw new Error('A new device has no key to read encrypted messages');
          const answer = await this.#receive(JSON.parse(payload.toString('utf8')));
          // A null answer sends nothing. The phone may also have disconnected while `#receive` was
          // waiting, so the socket is checked again before writing.
          if (answer && !socket.destroyed)
            socket.write(encodeFrame(FrameType.plain, Buffer.from(JSON.stringify(answer))));
        }
      } catch {
        socket.destroy(); // the message was invalid
      }
    });
  }

  async #receive(message: { type?: unknown }): Promise<unknown> {
    const device = this.#device;
    const what = String(message.type);
    device.journal.add({ via: 'access point', what, body: message });
    // Simulated faults come before the message takes effect. A configuration that meets a silent
    // fault, or one with its own answer, therefore doesn't make the device join a network.
    const fault = await device.faults.applyTo(what);
    if (fault?.silent) return null;
    if (fault?.body !== undefined) return fault.body;
    if (what === 'scan_wifi') {
      const networks = this.#wifiNetworks.listForDevice(toHex);
      return { type: 'scan_wifi_results', ident: fullIdentOf(device), networks };
    }
    // Any type other than 'scan_wifi' ends up here. If it isn't 'configure', or a field is
    // invalid, `parse` throws and the connection closes.
    const { ssid, password, aes_key, access_token, timezone } = Configuration.parse(message);
    // The phone gets no answer, because the device closes its own network before it joins the other one.
    void this.#join({ ssid, password, aesKey: aes_key, accessToken: access_token, timezone });
    return null;
  }
}
