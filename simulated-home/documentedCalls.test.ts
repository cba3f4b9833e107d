import { io } from 'socket.io-client';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { cloudRoutes } from './cloud/cloudRoutes.ts';
import { findRoute } from './server/httpRouter.ts';
import { type CloudCaller, createCaller } from './testing/createCaller.ts';
import { devicesPage, readExchanges, splitCall } from './testing/devicesPage.ts';
import { startTestHome, type TestHome } from './testing/startTestHome.ts';

/** Checks what docs/devices.md says about the calls and events of the cloud. */

/** The name of a device that stands for the device's id in the cloud. */
const DEVICE_NAME = /\{([A-Z][a-z]+ [a-z]+)\}/g;

let home: TestHome;
beforeEach(async () => {
  home = await startTestHome();
});
afterEach(() => home.close());

it('the cloud accepts every call and answers as shown', async () => {
  let caller = createCaller(home.cloud);

  for (const { sent, answer } of readExchanges('Calls')) {
    const { call, body } = splitCall(fillInIds(sent));
    const response = await caller(call, body);
    expect(response.status, sent).toBeLessThan(300);
    if (answer) expect(response.body, sent).toMatchObject(answer);

    // The calls after a login are sent with it. The example ends with the deletion of its account.
    if (hasToken(response.body)) caller = createCaller(home.cloud, response.body);
    if (call === 'DELETE /auth/profile') caller = await caller.logIn(home.cloud.demoAccount);
  }
});

it('the page describes every call for apps', () => {
  const calls = devicesPage.replaceAll(DEVICE_NAME, 'id').matchAll(/(GET|POST|PUT|DELETE) (\/[^\s`?]+)/g);
  const described = [...calls].map(([, method, path]) => findRoute(cloudRoutes, method!, path!)?.route);
  // Pages for browsers, and the firmware paths, which the script in the section about firmware covers.
  const notForApps =
    /^\/(healthz|mailbox|website|shop|auth\/(confirm|reset)|firmware|alexa\/(consent|app|redirect))\b/;

  const missing = cloudRoutes.filter((route) => !notForApps.test(route.path) && !described.includes(route));

  expect(missing.map(({ method, path }) => `${method} ${path}`)).toEqual([]);
});

it('the phones of an account receive the events on the page', async () => {
  const caller = await createCaller(home.cloud).logIn(home.cloud.demoAccount);
  const { smoId } = caller.account.user;
  const connectPhone = () => io(home.cloud.url, { transports: ['websocket'], forceNew: true });
  const phone = connectPhone();
  const otherPhone = connectPhone();
  try {
    const received = new Map<string, unknown>();
    otherPhone.onAny((event, payload) => received.set(event, payload));
    phone.emit('register', smoId);
    otherPhone.emit('register', smoId);
    await expect.poll(() => home.cloud.io.sockets.adapter.rooms.get(smoId)?.size).toBe(2);

    for (const { sent, event, answer } of readExchanges('Events')) {
      const { call, body } = splitCall(fillInIds(sent.replaceAll('{account}', smoId)));
      const isRequest = call.includes('/');
      if (isRequest) await caller(call, body);
      else phone.emit(call, body);
      await expect.poll(() => received.get(event!), { message: sent }).toMatchObject(answer as object);
    }
  } finally {
    phone.close();
    otherPhone.close();
  }
});

const fillInIds = (line: string) =>
  line.replace(DEVICE_NAME, (_, name) => home.device(name).record.cloudDeviceId);

const hasToken = (body: unknown): body is CloudCaller['account'] => 'accountToken' in Object(body);
