import { createEmitter, type Emitter } from '#/platform/emitter';
import type { HttpAnswer, HttpRequest } from '../../../../phone/calls';
import type { PretendDevice } from './PretendDevice';

/** What the cloud says of the home's devices, as far as their connections need it. */
export class PretendCloud {
  /** Refuses questions that end with this text, with this status. */
  refusal: { what: string; status: number } | undefined;
  /** Where it believes the devices to be, if it is wrong, also those that it doesn't reach. */
  knownAddress: string | undefined;
  /** What it was asked, as "GET /device/…". */
  readonly questions: string[] = [];
  readonly #listeners = new Map<string, Emitter<[unknown]>>();
  readonly #stops: (() => void)[] = [];

  /** A phone hears what it has published itself. */
  isEchoing = false;

  readonly channel = {
    connected: true,
    emit: (event: string, payload: unknown) => {
      if (this.isEchoing && event === 'publishState')
        setTimeout(() => this.tellApp('syncDeviceState', payload), 100);
    },
    on: (event: string, handler: (payload: unknown) => void) => {
      const emitter = this.#listeners.get(event) ?? createEmitter();
      this.#listeners.set(event, emitter);
      this.#stops.push(emitter.listen(handler));
    },
    off: () => {},
  };

  get isUp(): boolean {
    return this.channel.connected;
  }
  set isUp(isUp) {
    this.channel.connected = isUp;
  }

  /** An event of the live channel; lost while the cloud is down. */
  tellApp(event: string, payload?: unknown): void {
    if (this.isUp) this.#listeners.get(event)?.emit(payload);
  }

  /** Says what is true at this moment. */
  answer({ method, url, body }: HttpRequest, devices: Iterable<PretendDevice>): HttpAnswer {
    const { pathname } = new URL(url);
    if (this.isUp && pathname === '/healthz') return answer(200);
    if (!this.isUp || !pathname.startsWith('/device')) throw new Error('Network Error');
    this.questions.push(`${method} ${pathname}`);
    if (this.refusal && pathname.endsWith(this.refusal.what)) return answer(this.refusal.status);

    if (pathname === '/device/group/state') {
      const wishes = JSON.parse(String(body)) as { id: string; state: Record<string, unknown> }[];
      const tell = ({ id, state }: (typeof wishes)[number]) => {
        const device = [...devices].find(({ record }) => record.cloudDeviceId === id);
        return { deviceId: id, ...(device?.isHeard ? this.#change(device, state) : { connected: false }) };
      };
      return answer(200, wishes.map(tell));
    }
    const meant = [...devices].filter(({ record }) =>
      `${pathname} ${body}`.includes(record.cloudDeviceId ?? record.localDeviceId),
    );
    const [device] = meant;
    if (!device) return answer(404);
    if (pathname === '/device') return answer(200, { id: `new-${device.id}` });
    if (pathname.endsWith('/devices')) {
      const addressOf = ({ address }: PretendDevice) => this.knownAddress ?? address;
      const there = meant.filter(({ isHeard }) => isHeard || this.knownAddress);
      return answer(
        200,
        there.map((one) => ({ device_id: one.id, local: { ip_address: addressOf(one) } })),
      );
    }
    if (method === 'POST' && pathname.endsWith('/state') && device.isHeard)
      return answer(200, this.#change(device, JSON.parse(String(body)).payload));
    if (pathname.endsWith('/state')) return answer(200, { ...device.state, connected: device.isHeard });
    return device.isHeard ? answer(200, { type: 'pong' }) : answer(504);
  }

  /** The device tells the cloud what has changed, and the cloud the phones. */
  #change(device: PretendDevice, change: Record<string, unknown>): Record<string, unknown> {
    const state = { ...device.answer(change), connected: true };
    this.tellApp('deviceState', { deviceId: device.id, state });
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
