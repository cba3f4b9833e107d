import { createDeferred } from '#/core/testing/createDeferred';
import { createEmitter } from '#/platform/emitter';
import type { HttpAnswer, HttpRequest } from '../../../../phone/calls';
import { httpAnswer, type PretendDevice } from './PretendDevice';

/** Simulates the cloud, as far as the connections to the home's devices need it. */
export class PretendCloud {
  /** If set, requests whose path ends like this get an empty answer with this status. */
  emptyAnswer: { path: string; status: number } | undefined;
  /** If set, the cloud reports this address for all devices, even for those that it can't reach. */
  knownAddress: string | undefined;
  /** The id that the cloud gives to a device that the app registers. */
  idOfNextDevice = 'new-device';
  readonly #requests: string[] = [];
  #heldAnswer: { path: string; released: Promise<void> } | undefined;
  /**
   * The events of the live channel. The emitter reports errors in the app's handlers as uncaught. Without it, these errors
   * would look like failed requests to the cloud.
   */
  readonly #events = createEmitter<[event: string, payload: unknown]>();

  /** Whether the cloud also sends the states that a phone has published back to that phone. */
  isEchoing = false;

  readonly channel = {
    connected: true,
    emit: (event: string, payload: unknown) => {
      if (this.isEchoing && event === 'publishState')
        setTimeout(() => this.sendEvent('syncDeviceState', payload), 100);
    },
    on: (event: string, handler: (payload: unknown) => void) =>
      void this.#events.listen((sent, payload) => {
        if (sent === event) handler(payload);
      }),
    off: () => {},
  };

  /** Returns the requests that the cloud has received since the last call of this method, as "GET /device/…". */
  takeRequests(): string[] {
    return this.#requests.splice(0);
  }

  /**
   * Holds back the answer to the next request whose path ends like this. Returns the function that sends the answer, which
   * still reflects the time of the request.
   */
  holdNextAnswer(path: string): () => void {
    const { promise: released, resolve: release } = createDeferred();
    this.#heldAnswer = { path, released };
    return release;
  }

  /** Resolves when the answer to this request may be sent. */
  async untilReleased({ url }: HttpRequest): Promise<void> {
    const { path, released } = this.#heldAnswer ?? {};
    if (!path || !new URL(url).pathname.endsWith(path)) return;
    this.#heldAnswer = undefined;
    await released;
  }

  /**
   * Whether the cloud works. During an outage, requests fail, and the events of the live channel are lost. The app has to
   * notice the beginning and the end of an outage itself, unless `reopenChannel` ends it.
   */
  get isUp(): boolean {
    return this.channel.connected;
  }
  set isUp(isUp) {
    this.channel.connected = isUp;
  }

  /** Sends an event over the live channel. It is lost while the cloud is down. */
  sendEvent(event: string, payload?: unknown): void {
    if (this.isUp) this.#events.emit(event, payload);
  }

  /** Reports to the phones whether the cloud is connected to a device. */
  reportConnection({ id, isConnectedToCloud }: PretendDevice): void {
    this.sendEvent('deviceState', { deviceId: id, state: { connected: isConnectedToCloud } });
  }

  /** Opens the live channel again, which notifies the app. This also ends an outage. */
  reopenChannel(): void {
    this.isUp = true;
    this.sendEvent('connect');
  }

  /** Answers a request according to the devices' current state. */
  serve({ method, url, body }: HttpRequest, devices: PretendDevice[]): HttpAnswer {
    const { pathname } = new URL(url);
    if (this.isUp && pathname === '/healthz') return httpAnswer(200);
    if (!this.isUp || !pathname.startsWith('/device')) throw new Error('Network Error');
    this.#requests.push(`${method} ${pathname}`);
    if (this.emptyAnswer && pathname.endsWith(this.emptyAnswer.path))
      return httpAnswer(this.emptyAnswer.status);

    const find = (cloudDeviceId: string) =>
      devices.find(({ record }) => record.cloudDeviceId === cloudDeviceId);
    const input = body && JSON.parse(String(body));
    if (pathname === '/device') return httpAnswer(200, { id: this.idOfNextDevice });
    if (pathname === '/device/info/devices')
      return httpAnswer(200, this.#listAddresses(input.deviceIds.map(find)));
    if (pathname === '/device/group/state') {
      const changes: { id: string; state: Record<string, unknown> }[] = input;
      const states = changes.map(({ id, state }) => ({ deviceId: id, ...this.#change(find(id), state) }));
      return httpAnswer(200, states);
    }

    const [, , cloudDeviceId = '', operation] = pathname.split('/');
    const device = find(cloudDeviceId);
    if (!device) return httpAnswer(404);
    switch (`${method} ${operation}`) {
      case 'GET state':
        return httpAnswer(200, { ...device.state, connected: device.isConnectedToCloud });
      case 'POST state':
        return httpAnswer(200, this.#change(device, input.payload));
      case 'GET ping':
        return device.isConnectedToCloud ? httpAnswer(200, { type: 'pong' }) : httpAnswer(504);
      default:
        throw new Error(`The simulated cloud has no answer to ${method} ${pathname}`);
    }
  }

  #listAddresses(devices: (PretendDevice | undefined)[]) {
    return devices.flatMap((device) =>
      device && (device.isConnectedToCloud || this.knownAddress)
        ? { device_id: device.id, local: { ip_address: this.knownAddress ?? device.address } }
        : [],
    );
  }

  /** Changes a device's state, which the device reports to the cloud, and the cloud to the phones. */
  #change(device: PretendDevice | undefined, change: Record<string, unknown>): Record<string, unknown> {
    if (!device?.isConnectedToCloud) return { connected: false };
    const state = { ...device.answer(change), connected: true };
    this.sendEvent('deviceState', { deviceId: device.id, state });
    return state;
  }
}
