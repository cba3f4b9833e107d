import { createServer } from 'node:http';
import type { RestRequest } from '../cloud/deviceLinks.ts';
import { createRouter, findRoute, HttpError, type Request, type Route } from '../server/httpRouter.ts';
import { Listener } from '../server/listener.ts';
import { encryptAnnouncement } from './cipher.ts';
import type { Message } from './deviceProgram.ts';
import type { PhoneLink } from './linksAtHome.ts';
import { findProduct } from './products.ts';
import type { ServiceAnnouncer } from './serviceAnnouncer.ts';
import type { SimulatedDevice } from './simulatedDevice.ts';

const REST_PORT = 3333;
const PREFIX = '/api/v1/';

type Given = { device: SimulatedDevice; via: string };

const routes: readonly Route<Given>[] = [
  { method: 'PUT', path: `${PREFIX}system/command`, handle: command },
  { method: 'GET', path: `${PREFIX}system/info`, handle: (_request, { device }) => ({ json: device.info }) },
  {
    method: 'GET',
    path: `${PREFIX}device/segments`,
    // Only a strip whose every pixel can be set has segments.
    handle: (_request, { device }) => ({ json: { segment_data: device.state.segment_data ?? [] } }),
  },
  {
    method: 'GET',
    path: `${PREFIX}device/:record`,
    handle: ({ params }, { device }) => ({ json: device.readRecord(params.record!) }),
  },
  {
    method: 'POST',
    path: `${PREFIX}device/:record`,
    handle: ({ params, body }, { device }) => ({ json: device.writeRecord(params.record!, body) }),
  },
];

async function command({ body }: Request, { device, via }: Given) {
  const message = (body as { command?: Message } | undefined)?.command;
  if (typeof message?.type !== 'string') throw new HttpError(400, 'A command needs a type');
  const answer = await device.receive(message, via);
  // Silent on request: the caller waits until it gives up.
  return answer ? { json: answer } : new Promise<never>(() => {});
}

/** The newer generations serve requests at their own address and announce it. */
export class RestLink implements PhoneLink {
  #device: SimulatedDevice;
  #listener: Listener | undefined;
  #announcer: ServiceAnnouncer;

  constructor(device: SimulatedDevice, announcer: ServiceAnnouncer) {
    this.#device = device;
    this.#announcer = announcer;
  }

  #createListener(): Listener {
    const device = this.#device;
    const router = createRouter({
      routes: routes.map((route) => ({ ...route, handle: withToken(route.handle) })),
      context: { device, via: 'rest' },
      journal: device.journal,
      faults: device.atHome.faults,
      onError: (message) => console.error(message),
    });
    const server = createServer((request, response) => {
      if (isOfThisHome(request, device)) device.phones.add(request.socket.remoteAddress ?? '');
      return router(request, response);
    });
    return new Listener(device.name, server, device.address, REST_PORT);
  }

  async plugIn(): Promise<void> {
    this.#listener = this.#createListener();
    await this.#listener.plugIn();
    this.#announcer.add(this.#device.deviceId, () => ({
      host: this.#device.hostName,
      address: this.#device.address,
      port: REST_PORT,
      txt: {
        localDeviceId: this.#device.deviceId,
        productName: this.#device.productId,
        state: announcedState(this.#device),
      },
    }));
  }

  async unplug(): Promise<void> {
    this.#announcer.remove(this.#device.deviceId);
    await this.#listener?.unplug();
  }

  /** Phones ask; a change reaches them through the cloud. */
  report(): void {}

  async rest({ path, method, data }: RestRequest): Promise<{ status: number; body: unknown }> {
    const url = new URL(PREFIX + path, 'http://device');
    const found = findRoute(routes, method, url.pathname);
    if (!found) return { status: 404, body: { message: 'Not found' } };
    const request = {
      method,
      path: url.pathname,
      params: found.params,
      query: url.searchParams,
      headers: {},
      body: data,
    };
    try {
      const answer = await found.route.handle(request, { device: this.#device, via: 'cloud' });
      return { status: answer.status ?? 200, body: answer.json };
    } catch (error) {
      if (error instanceof HttpError) return { status: error.status, body: error.json };
      throw error;
    }
  }
}

const isOfThisHome = ({ headers }: Pick<Request, 'headers'>, { record }: SimulatedDevice) =>
  headers.authorization === record.accessToken;

function withToken(handle: Route<Given>['handle']): Route<Given>['handle'] {
  return (request, given) => {
    if (!isOfThisHome(request, given.device)) throw new HttpError(401, 'Wrong access token');
    return handle(request, given);
  };
}

function announcedState({ productId, state, record }: SimulatedDevice): string {
  const text = findProduct(productId).behaviour.announce?.(state);
  return text ? encryptAnnouncement(record.aesKey, text) : 'NA';
}
