import { afterEach, beforeEach, expect, it } from 'vitest';
import { cloudRoutes } from './cloud/cloudRoutes.ts';
import { readExchanges } from './testing/devicesPage.ts';
import { connectTwoPhones, createDocumentedApp, listDocumentedCalls } from './testing/documentedApps.ts';
import { startTestHome, type TestHome } from './testing/startTestHome.ts';

// Developers rely on the examples in docs/devices.md. Each is sent to a simulated cloud; a failure shows the wrong example.

let home: TestHome;
beforeEach(async () => {
  home = await startTestHome();
});
afterEach(() => home.close());

/*
 * An example of a call, and of fields that the answer must have:
 *
 *     GET /device/{Sofa lamp}/ping
 *     → {"type":"pong"}
 */
it('the cloud answers calls as documented', async () => {
  const app = createDocumentedApp(home); // the same for all calls, because some need what an earlier one has created

  for (const { sent, answer } of readExchanges('Calls')) {
    const response = await app.call(sent);

    expect(response.status, sent).toBeLessThan(300);
    if (answer) expect(response.body, sent).toMatchObject(answer);
  }
});

/*
 * An example of what one phone sends, and of the event that the other phone receives:
 *
 *     POST /device/{Sofa lamp}/command {"type":"request","status":"on"}
 *     → deviceState {"deviceId":"…","state":{"status":"on","connected":true}}
 */
it('the cloud sends events to the other phones of an account as documented', async () => {
  const phones = await connectTwoPhones(home);

  for (const { sent, event, answer: payload } of readExchanges('Events')) {
    await phones.send(sent);

    await expect
      .poll(() => phones.receivedByOther(event!), { message: sent })
      .toMatchObject(payload as object);
  }
  phones.close();
});

it('every call for apps is documented', () => {
  const NOT_FOR_APPS = [
    '/healthz',
    '/mailbox',
    '/website',
    '/shop',
    '/auth/confirm',
    '/auth/reset',
    '/alexa/consent',
    '/alexa/app',
    '/alexa/redirect',
    '/firmware', // has a documented script instead
  ];
  const callsForApps = cloudRoutes
    .filter(({ path }) => !NOT_FOR_APPS.some((start) => path.startsWith(start)))
    .map(({ method, path }) => `${method} ${path}`);

  const documentedCalls = listDocumentedCalls();

  expect(callsForApps.filter((call) => !documentedCalls.includes(call))).toEqual([]);
});
