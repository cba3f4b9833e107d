import type { DeviceRecord } from '#/devices/devicesSlice';
import { EncryptedLink } from '../../../../simulated-home/devices/encryptedLink';

/** The device's end of a socket to the phone. */
export interface PretendSocket {
  id: number;
  device: PretendDevice;
  link?: EncryptedLink;
  /** What a frozen device has not read yet. */
  unread: Uint8Array[];
}

/** A device without a network; a test changes how it can be reached. */
export class PretendDevice {
  /** Without power its sockets stay open on the phone's side, and nobody answers there. */
  isOn = true;
  /** Its links at home stand still, while the cloud reaches it. */
  isFrozen = false;
  /** Some routers keep a device off the internet: the cloud neither hears nor reaches it. */
  isOnline = true;
  /** A server that has stopped refuses requests at home. */
  isServing = true;
  /** Some networks swallow announcements. */
  isAnnounced = true;
  /** What it runs; the app may have another idea of it. */
  firmwareVersion = 'V1.1.1.700';
  hostName: string;
  /** The cloud knows it, too. */
  state: Record<string, unknown> = {};
  readonly sockets = new Set<PretendSocket>();
  /** The tokens that came with requests to its address. */
  readonly shownTokens: unknown[] = [];
  /** The messages over its encrypted links, by their types. */
  readonly heard: string[] = [];
  /** What it was asked to change, over any route, and when. */
  readonly orders: { at: number; change: Record<string, unknown> }[] = [];

  constructor(
    readonly record: DeviceRecord,
    public address: string,
  ) {
    this.hostName = `TOVRA-${record.localDeviceId.slice(-6)}`;
  }

  get id(): string {
    return this.record.localDeviceId;
  }
  /** The first generation connects to the phone; the others serve requests. */
  get callsBack(): boolean {
    return this.record.hardwareRevision === '1';
  }
  get isAwake(): boolean {
    return this.isOn && !this.isFrozen;
  }

  get isHeard(): boolean {
    return this.isOn && this.isOnline;
  }

  shakeHands(socket: PretendSocket, send: (bytes: Uint8Array) => void): void {
    this.sockets.add(socket);
    const link = new EncryptedLink({
      ident: { unit_id: this.id, fw_version: this.firmwareVersion },
      aesKey: this.record.aesKey ?? '',
      drawHalf: () => Buffer.alloc(8, 7),
      send: (bytes) => send(Uint8Array.from(bytes)),
      onMessage: (message) => {
        this.heard.push(String(message.type));
        link.send(this.answer(message));
      },
    });
    socket.link = link;
  }

  answer({ type, ts: _, ...change }: Record<string, unknown>): Record<string, unknown> {
    if (type === 'ping') return { type: 'pong' };
    if (Object.keys(change).length === 0) return { type: 'status', ...this.state };
    this.orders.push({ at: Date.now(), change });
    Object.assign(this.state, change);
    return { type: 'status', ...change };
  }

  receive(socket: PretendSocket, bytes: Uint8Array): void {
    if (!this.sockets.has(socket)) return;
    if (this.isFrozen) socket.unread.push(bytes);
    else socket.link?.receive(Buffer.from(bytes));
  }

  thaw(): void {
    this.isFrozen = false;
    for (const socket of this.sockets)
      for (const bytes of socket.unread.splice(0)) socket.link?.receive(Buffer.from(bytes));
  }
}
