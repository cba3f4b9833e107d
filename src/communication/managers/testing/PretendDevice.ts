import type { DeviceRecord } from '#/devices/devicesSlice';
import { EncryptedLink } from '../../../../simulated-home/devices/encryptedLink';

/** The device's end of a socket to the phone. */
export interface PretendSocket {
  id: number;
  device: PretendDevice;
  link?: EncryptedLink;
  /** Data that a frozen device hasn't read yet. */
  unread: Uint8Array[];
}

/** Simulates a device without a real network. Tests set how it can be reached. */
export class PretendDevice {
  /** Whether the device has power. Without it, its sockets stay open on the phone's side, but get no answers. */
  isOn = true;
  /** Whether the device's links at home have stalled. The cloud still reaches it. */
  isFrozen = false;
  /** False if the router keeps the device off the internet. Then the device and the cloud can't reach each other. */
  isOnline = true;
  /** Whether the device's server is running. If not, requests at home are refused. */
  isServing = true;
  /** Whether the device's announcements reach the phone. Some networks drop them. */
  isAnnounced = true;
  /** Whether the device broadcasts that it needs a phone. It doesn't while it is connected to another one. */
  isLookingForPhone = true;
  /** The version that the device is running. The app's record may differ. */
  firmwareVersion = 'V1.1.1.700';
  hostName: string;
  /** The device's state, which the cloud knows as well. */
  state: Record<string, unknown> = {};
  readonly sockets = new Set<PretendSocket>();
  /** The tokens in the requests that have reached the device's address. */
  readonly receivedTokens: unknown[] = [];
  /** The types of the messages that have arrived over the device's encrypted links. */
  readonly receivedTypes: string[] = [];
  /** The changes that have arrived over any route, and when. */
  readonly receivedChanges: { at: number; change: Record<string, unknown> }[] = [];

  constructor(
    readonly record: DeviceRecord,
    public address: string,
  ) {
    this.hostName = `TOVRA-${record.localDeviceId.slice(-6)}`;
  }

  get id(): string {
    return this.record.localDeviceId;
  }
  /** Whether the device connects to the phone, as the first generation does. The others serve requests. */
  get callsBack(): boolean {
    return this.record.hardwareRevision === '1';
  }
  get isAwake(): boolean {
    return this.isOn && !this.isFrozen;
  }

  get isConnectedToCloud(): boolean {
    return this.isOn && this.isOnline;
  }

  shakeHands(socket: PretendSocket, send: (bytes: Uint8Array) => void): void {
    this.sockets.add(socket);
    const link = new EncryptedLink({
      ident: { unit_id: this.id, fw_version: this.firmwareVersion },
      aesKey: this.record.aesKey ?? '',
      createIvHalf: () => Buffer.alloc(8, 7),
      send: (bytes) => send(Uint8Array.from(bytes)),
      onMessage: (message) => {
        this.receivedTypes.push(String(message.type));
        link.send(this.answer(message));
      },
    });
    socket.link = link;
  }

  answer({ type, ts: _, ...change }: Record<string, unknown>): Record<string, unknown> {
    if (type === 'ping') return { type: 'pong' };
    if (Object.keys(change).length === 0) return { type: 'status', ...this.state };
    this.receivedChanges.push({ at: Date.now(), change });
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
