/*
 * Serves a simulated device's HTTP API at the device's own address, and gives the cloud a direct
 * way into the same routes. Plugging in starts a listener and then announces the device;
 * unplugging goes the opposite way. Both ways in end in the same handlers, which work on the
 * shared SimulatedDevice. They differ in the `via` label and in the access token, which is checked
 * for HTTP requests only.
 */
import { createServer } from 'node:http';
import type { RestRequest } from '../cloud/deviceLinks.ts';
import { createRouter, findRoute, HttpError, type Request, type Route } from '../server/httpRouter.ts';
import { Listener } from '../server/listener.ts';
import { encryptAnnouncement } from './cipher.ts';
import type { Message } from './deviceProgram.ts';
import type { PhoneLink } from './linksAtHome.ts';
import type { MdnsResponder } from './mdnsResponder.ts';
import { findProduct } from './products.ts';
import type { SimulatedDevice } from './simulatedDevice.ts';

const REST_PORT = 3333;
const PREFIX = '/api/v1/';

type Context = { device: SimulatedDevice; via: string };

/**
 * The path `device/segments` also fits the pattern `device/:record`, so the fixed path stands
 * before it.
 */
const routes: readonly Route<Context>[] = [
  { method: 'PUT', path: `${PREFIX}system/command`, handle: command },
  { method: 'GET', path: `${PREFIX}system/info`, handle: (_request, { device }) => ({ json: device.info }) },
  {
    method: 'GET',
    path: `${PREFIX}device/segments`,
    // Only strips with individually controllable pixels have segments.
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

async function command({ body }: Request, { device, via }: Context) {
  // The type of the body is only asserted. A missing body or command gives undefined here, which
  // the next line turns into a 400 instead of a TypeError.
  const message = (body as { command?: Message } | undefined)?.command;
  if (typeof message?.type !== 'string') throw new HttpError(400, 'A command needs a type');
  const answer = await device.receive(message, via);
  // If a simulated fault prevents the answer, the request stays open until the caller gives up.
  return answer ? { json: answer } : new Promise<never>(() => {});
}

/** The link of newer devices, which answer HTTP requests at their own address and announce it over mDNS. */
export class RestLink implements PhoneLink {
  #device: SimulatedDevice;
  #listener: Listener | undefined;
  #announcer: MdnsResponder;

  constructor(device: SimulatedDevice, announcer: MdnsResponder) {
    this.#device = device;
    this.#announcer = announcer;
  }

  #createListener(): Listener {
    const device = this.#device;
    // The token check wraps copies of the routes. The shared `routes` stay without it because
    // `rest` calls them with empty headers.
    const router = createRouter({
      routes: routes.map((route) => ({ ...route, handle: requireAccessToken(route.handle) })),
      context: { device, via: 'rest' },
      journal: device.journal,
      faults: device.atHome.faults,
      onError: (message) => console.error(message),
    });
    const server = createServer((request, response) => {
      // Remembers the caller's address before the router runs, and only if the token is right.
      // Node.js leaves `remoteAddress` undefined once the client has disconnected.
      if (hasAccessToken(request, device)) device.phones.add(request.socket.remoteAddress ?? '');
      return router(request, response);
    });
    return new Listener(device.name, server, device.address, REST_PORT);
  }

  async plugIn(): Promise<void> {
    this.#listener = this.#createListener();
    await this.#listener.plugIn();
    // The announcement is a function, so each call reads the device's state at that moment instead
    // of the state at plug-in.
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
    // The announcement goes first, so that it doesn't point to a server that is already closing.
    // Without an earlier `plugIn`, there is no listener to unplug.
    this.#announcer.remove(this.#device.deviceId);
    await this.#listener?.unplug();
  }

  /** Does nothing, because these devices only answer requests. Phones learn about changes from the cloud. */
  report(): void {}

  async rest({ path, method, data }: RestRequest): Promise<{ status: number; body: unknown }> {
    // The host only makes the URL absolute, and nothing connects to it. The path
    // `device/segments?x=1` becomes the pathname `/api/v1/device/segments` with the query `x=1`.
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
      // No router stands between the handler and the caller here, so an HttpError has to become an
      // answer in this place. Other errors reach the caller.
      if (error instanceof HttpError) return { status: error.status, body: error.json };
      throw error;
    }
  }
}

const hasAccessToken = ({ headers }: Pick<Request, 'headers'>, { record }: SimulatedDevice) =>
  headers.authorization === record.accessToken;

function requireAccessToken(handle: Route<Context>['handle']): Route<Context>['handle'] {
  return (request, context) => {
    if (!hasAccessToken(request, context.device)) throw new HttpError(401, 'Wrong access token');
    return handle(request, context);
  };
}

function announcedState({ productId, state, record }: SimulatedDevice): string {
  // A product without `announce`, or one that returns an empty text, is announced as 'NA'. Other
  // texts are encrypted with the device's own key.
  const text = findProduct(productId).behaviour.announce?.(state);
  return text ? encryptAnnouncement(record.aesKey, text) : 'NA';
}
