import { createEmitter, type Emitter } from '#/platform/emitter';
import type { HttpAnswer, HttpRequest } from '../../../../phone/calls';
import type { PretendDevice } from './PretendDevice';

/** Simulates the cloud, as far as the connections to the home's devices need it. */
export class PretendCloud {
  /** If set, requests whose path ends like this are refused with this status. */
  refusal: { path: string; status: number } | undefined;
  /**
   * If set, the answer to the next request whose path ends like this is held back until `released` resolves. The answer
   * still reflects the time of the request.
   */
  heldAnswer: { path: string; released: Promise<void> } | undefined;
  /** If set, the cloud reports this address for all devices, even for those that it can't reach. */
  knownAddress: string | undefined;
  /** The id that the cloud gives to a device that the app registers. */
  idOfNextDevice = 'new-device';
  /** The requests that the cloud has received, as "GET /device/…". */
  readonly requests: string[] = [];
  readonly #listeners = new Map<string, Emitter<[unknown]>>();
  readonly #stops: (() => void)[] = [];

  /** Whether the cloud also sends the states that a phone has published back to that phone. */
  isEchoing = false;

  readonly channel = {
    connected: true,
    emit: (event: string, payload: unknown) => {
      if (this.isEchoing && event === 'publishState')
        setTimeout(() => this.sendEvent('syncDeviceState', payload), 100);
    },
    on: (event: string, handler: (payload: unknown) => void) => {
      const emitter = this.#listeners.get(event) ?? createEmitter();
      this.#listeners.set(event, emitter);
      this.#stops.push(emitter.listen(handler));
    },
    off: () => {},
  };

  /** Resolves when the answer to this request may be sent. */
  async untilReleased({ url }: HttpRequest): Promise<void> {
    const { path, released } = this.heldAnswer ?? {};
    if (!path || !new URL(url).pathname.endsWith(path)) return;
    this.heldAnswer = undefined;
    await released;
  }

  get isUp(): boolean {
    return this.channel.connected;
  }
  set isUp(isUp) {
    this.channel.connected = isUp;
  }

  /** Sends an event over the live channel. It is lost while the cloud is down. */
  sendEvent(event: string, payload?: unknown): void {
    if (this.isUp) this.#listeners.get(event)?.emit(payload);
  }

  /** Reports to the phones whether the cloud is connected to a device. */
  reportConnection({ id, isConnectedToCloud }: PretendDevice): void {
    this.sendEvent('deviceState', { deviceId: id, state: { connected: isConnectedToCloud } });
  }

  /** Starts an outage. The phone notices it because its live channel breaks. */
  goDown(): void {
    this.sendEvent('connect_error');
    this.isUp = false;
  }

  /** Ends an outage of the cloud or of the live channel. */
  reopenChannel(): void {
    this.isUp = true;
    this.sendEvent('connect');
  }

  /** Answers a request according to the devices' current state. */
  answer({ method, url, body }: HttpRequest, devices: Iterable<PretendDevice>): HttpAnswer {
    const { pathname } = new URL(url);
    if (this.isUp && pathname === '/healthz') return answer(200);
    if (!this.isUp || !pathname.startsWith('/device')) throw new Error('Network Error');
    this.requests.push(`${method} ${pathname}`);
    if (this.refusal && pathname.endsWith(this.refusal.path)) return answer(this.refusal.status);

    if (pathname === '/device/group/state') {
      const changes = JSON.parse(String(body)) as { id: string; state: Record<string, unknown> }[];
      const applyChange = ({ id, state }: (typeof changes)[number]) => {
        const device = [...devices].find(({ record }) => record.cloudDeviceId === id);
        return {
          deviceId: id,
          ...(device?.isConnectedToCloud ? this.#change(device, state) : { connected: false }),
        };
      };
      return answer(200, changes.map(applyChange));
    }
    const names = `${pathname} ${body}`.split(/[^\w.-]+/);
    const meant = [...devices].filter(({ record }) =>
      names.includes(record.cloudDeviceId ?? record.localDeviceId),
    );
    const [device] = meant;
    if (!device) return answer(404);
    if (pathname === '/device') return answer(200, { id: this.idOfNextDevice });
    if (pathname.endsWith('/devices')) {
      const addressOf = ({ address }: PretendDevice) => this.knownAddress ?? address;
      const there = meant.filter(({ isConnectedToCloud }) => isConnectedToCloud || this.knownAddress);
      return answer(
        200,
        there.map((one) => ({ device_id: one.id, local: { ip_address: addressOf(one) } })),
      );
    }
    if (method === 'POST' && pathname.endsWith('/state') && device.isConnectedToCloud)
      return answer(200, this.#change(device, JSON.parse(String(body)).payload));
    if (pathname.endsWith('/state'))
      return answer(200, { ...device.state, connected: device.isConnectedToCloud });
    return device.isConnectedToCloud ? answer(200, { type: 'pong' }) : answer(504);
  }

  /** Changes a device's state, which the device reports to the cloud, and the cloud to the phones. */
  #change(device: PretendDevice, change: Record<string, unknown>): Record<string, unknown> {
    const state = { ...device.answer(change), connected: true };
    this.sendEvent('deviceState', { deviceId: device.id, state });
    return state;
  }

  close(): void {
    for (const stop of this.#stops.splice(0)) stop();
  }
}

export const answer = (status: number, body: unknown = {}): HttpAnswer => ({
  status,
  headers: { 'content-type': 'application/json' },
  body: new TextEncoder().encode(JSON.stringify(body)),
});
