import type { DeviceRecord } from '#/devices/devicesSlice';
import type { HttpAnswer, HttpRequest } from '../../../../phone/calls';
import { EncryptedLink } from '../../../../simulated-home/devices/encryptedLink';

/** The device's end of a socket to the phone. */
export interface PretendSocket {
  id: number;
  device: PretendDevice;
  link?: EncryptedLink;
  /** Data that arrived while the device didn't answer at home. */
  unread: Uint8Array[];
}

/** Simulates a device without a real network. At first, it can be reached both at home and through the cloud. */
export class PretendDevice {
  /** Whether the device has power. To change this, call the home's `unplug` and `plugIn`. */
  isOn = true;
  /** To change this, call the home's `cutOffInternet` and `restoreInternet`. */
  hasInternet = true;
  /** Only for newer devices: whether their server is running. If not, requests at home fail at once. */
  isServing = true;
  /** Only for newer devices: whether their announcements reach the phone. Some networks drop them. */
  isAnnounced = true;
  /**
   * Only for first-generation devices: whether they broadcast that they need a phone. They don't while they are
   * connected to another one.
   */
  isLookingForPhone = true;
  /** Whether the device accepts every token, as a stranger's device can do. Others only accept their own. */
  acceptsAnyToken = false;
  /** The version that the device is running. The app's record may differ. */
  firmwareVersion = 'V1.1.1.700';
  hostName: string;
  /** The id in the device's answers at home. An impostor may report the id of another device. */
  reportedId: string;
  /** The device's state, which the cloud knows as well. */
  state: Record<string, unknown> = {};
  readonly sockets = new Set<PretendSocket>();
  /** If set, the packets of the device's encrypted links are added to this list, and only a test can send them. */
  heldPackets: Uint8Array[] | undefined;
  readonly #receivedTokens: unknown[] = [];
  readonly #receivedTypes: string[] = [];
  /** The changes that have arrived over any route, and when. */
  readonly receivedChanges: { at: number; change: Record<string, unknown> }[] = [];
  #answersAtHome = true;

  constructor(
    readonly record: DeviceRecord,
    public address: string,
  ) {
    this.reportedId = record.localDeviceId;
    this.hostName = `TOVRA-${record.localDeviceId.slice(-6)}`;
  }

  get id(): string {
    return this.record.localDeviceId;
  }
  /** Whether the device connects to the phone, as the first generation does. The others serve requests. */
  get connectsToPhone(): boolean {
    return this.record.hardwareRevision === '1';
  }

  /**
   * Whether the device answers at home. If not, the phone waits for its answers in vain, but the cloud still reaches it.
   * The device answers the messages that it missed as soon as this is true again.
   */
  get answersAtHome(): boolean {
    return this.#answersAtHome;
  }
  set answersAtHome(answersAtHome) {
    this.#answersAtHome = answersAtHome;
    if (!answersAtHome) return;
    for (const socket of this.sockets)
      for (const bytes of socket.unread.splice(0)) socket.link?.receive(Buffer.from(bytes));
  }

  get isConnectedToCloud(): boolean {
    return this.isOn && this.hasInternet;
  }

  /** Returns the tokens in the requests that have reached the device's address since the last call of this method. */
  takeTokens(): unknown[] {
    return this.#receivedTokens.splice(0);
  }

  /** Returns the types of the messages that have arrived over encrypted links since the last call of this method. */
  takeMessageTypes(): string[] {
    return this.#receivedTypes.splice(0);
  }

  /** Begins a handshake over a new socket. After it, the device answers the phone's messages there. */
  shakeHands(socket: PretendSocket, send: (bytes: Uint8Array) => void): void {
    this.sockets.add(socket);
    const link = new EncryptedLink({
      ident: { unit_id: this.id, fw_version: this.firmwareVersion },
      aesKey: this.record.aesKey ?? '',
      createIvHalf: () => Buffer.alloc(8, 7),
      send: (bytes) => {
        const packet = Uint8Array.from(bytes);
        if (this.heldPackets) this.heldPackets.push(packet);
        else send(packet);
      },
      onMessage: (message) => {
        this.#receivedTypes.push(String(message.type));
        link.send(this.answer(message));
      },
    });
    socket.link = link;
  }

  /** Returns the answer to a message from any route, and applies the changes in the message. */
  answer({ type, ts: _, ...change }: Record<string, unknown>): Record<string, unknown> {
    if (type === 'ping') return { type: 'pong' };
    if (Object.keys(change).length === 0) return { type: 'status', ...this.state };
    this.receivedChanges.push({ at: Date.now(), change });
    Object.assign(this.state, change);
    return { type: 'status', ...change };
  }

  /** Responds to a request that reaches the device's address. */
  serve({ url, headers, body }: HttpRequest): HttpAnswer {
    const token = headers?.Authorization;
    this.#receivedTokens.push(token);
    if (!this.acceptsAnyToken && token !== this.record.accessToken) return httpAnswer(401);
    if (url.endsWith('system/info')) return httpAnswer(200, { device_id: this.reportedId });
    return httpAnswer(200, this.answer(JSON.parse(String(body)).command));
  }

  receive(socket: PretendSocket, bytes: Uint8Array): void {
    if (!this.sockets.has(socket)) return;
    if (this.#answersAtHome) socket.link?.receive(Buffer.from(bytes));
    else socket.unread.push(bytes);
  }
}

export const httpAnswer = (status: number, body: unknown = {}): HttpAnswer => ({
  status,
  headers: { 'content-type': 'application/json' },
  body: new TextEncoder().encode(JSON.stringify(body)),
});
