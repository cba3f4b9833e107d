import { io, type Socket } from 'socket.io-client';
import { expect, onTestFinished } from 'vitest';
import { cloudRoutes } from '../cloud/cloudRoutes.ts';
import { findRoute } from '../server/httpRouter.ts';
import { type CloudCaller, createCaller } from './createCaller.ts';
import { devicesPage, splitCall } from './devicesPage.ts';
import type { TestHome } from './startTestHome.ts';

/** A device such as "{Sofa lamp}", but not "{account}". */
const DEVICE_NAME = /\{([A-Z][a-z]+ [a-z]+)\}/g;

/** Replaces names such as "{Sofa lamp}" by the ids that these devices have in the cloud. */
const fillInIds = (home: TestHome, line: string) =>
  line.replace(DEVICE_NAME, (_, name) => home.device(name).record.cloudDeviceId);

const NOT_FOR_APPS = [
  '/healthz', // for monitoring
  '/firmware', // for a script, which has its own documentation
  // Pages that open in a browser:
  '/mailbox',
  '/website',
  '/shop',
  '/auth/confirm',
  '/auth/reset',
  '/alexa/consent',
  '/alexa/app',
  '/alexa/redirect',
];

/** Returns all calls of the cloud that apps may use, such as "GET /device/:id/state". */
export const listCallsForApps = (): string[] =>
  cloudRoutes
    .filter(({ path }) => !NOT_FOR_APPS.some((start) => path.startsWith(start)))
    .map(({ method, path }) => `${method} ${path}`);

/** Returns all calls that the page mentions, with the names of their parameters, such as "GET /device/:id/state". */
export function listDocumentedCalls(): string[] {
  const pageWithPaths = devicesPage.replaceAll(DEVICE_NAME, 'id'); // such as /device/id/state
  const calls = pageWithPaths.matchAll(/(GET|POST|PUT|DELETE) (\/[^\s`?]+)/g);
  const routes = [...calls].map(([, method, path]) => findRoute(cloudRoutes, method!, path!)?.route);
  return routes.map((route) => `${route?.method} ${route?.path}`);
}

/** Creates an app that sends the calls on the page. After a login, it uses this account for its calls. */
export function createDocumentedApp(home: TestHome) {
  let caller = createCaller(home.cloud);
  return {
    /** Sends a call such as "GET /device/{Sofa lamp}/ping". Resolves to the answer, and rejects if the cloud refuses. */
    async send(line: string): Promise<unknown> {
      const { call, body } = splitCall(fillInIds(home, line));
      const response = await caller(call, body);
      if (response.status >= 300) throw new Error(`${response.status} ${JSON.stringify(response.body)}`);
      if (isLogin(response.body)) caller = createCaller(home.cloud, response.body);
      // The page shows how to delete an account before it shows calls that need one.
      if (call === 'DELETE /auth/profile') caller = await caller.logIn(home.cloud.demoAccount);
      return response.body;
    },
  };
}

const isLogin = (body: unknown): body is CloudCaller['account'] => 'accountToken' in Object(body);

/** Connects two phones of one account, which receive events from the cloud. */
export async function connectTwoPhones(home: TestHome) {
  const caller = await createCaller(home.cloud).logIn(home.cloud.demoAccount);
  const account = caller.account.user.smoId;
  const connect = () => io(home.cloud.url, { transports: ['websocket'], forceNew: true });
  const phones: [Socket, Socket] = [connect(), connect()];
  onTestFinished(() => phones.forEach((each) => void each.close()));
  for (const phone of phones) phone.emit('register', account);
  await expect.poll(() => home.cloud.io.sockets.adapter.rooms.get(account)?.size).toBe(2);

  const [phone, otherPhone] = phones;
  const received = new Map<string, unknown>();
  otherPhone.onAny((event, payload) => received.set(event, payload));
  return {
    phone: {
      /** Sends a line of the page: a call such as "POST /device/…", or an event such as "publishState". */
      async send(line: string): Promise<void> {
        const { call, body } = splitCall(fillInIds(home, line).replaceAll('{account}', account));
        if (call.startsWith('POST ')) await caller(call, body);
        else phone.emit(call, body);
      },
    },
    otherPhone: {
      /** Returns the payload of the latest event with this name that the phone has received. */
      lastPayloadOf: (event: string) => received.get(event),
    },
  };
}
