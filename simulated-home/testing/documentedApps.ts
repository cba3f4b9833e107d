import { io, type Socket } from 'socket.io-client';
import { expect } from 'vitest';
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
    async call(line: string) {
      const { call, body } = splitCall(fillInIds(home, line));
      const response = await caller(call, body);
      if (isLogin(response.body)) caller = createCaller(home.cloud, response.body);
      // The page shows how to delete an account before it shows calls that need one.
      if (call === 'DELETE /auth/profile') caller = await caller.logIn(home.cloud.demoAccount);
      return response;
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
  for (const phone of phones) phone.emit('register', account);
  await expect.poll(() => home.cloud.io.sockets.adapter.rooms.get(account)?.size).toBe(2);

  const [phone, otherPhone] = phones;
  const received = new Map<string, unknown>();
  otherPhone.onAny((event, payload) => received.set(event, payload));
  return {
    /** Sends a line of the page from the first phone: a call such as "POST /device/…", or an event such as "publishState". */
    async send(line: string): Promise<void> {
      const { call, body } = splitCall(fillInIds(home, line).replaceAll('{account}', account));
      if (call.startsWith('POST ')) await caller(call, body);
      else phone.emit(call, body);
    },
    /** Returns the payload of the latest event with this name that the other phone has received. */
    receivedByOther: (event: string) => received.get(event),
    close: () => phones.forEach((each) => void each.close()),
  };
}
