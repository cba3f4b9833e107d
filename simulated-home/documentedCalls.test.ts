import { afterEach, beforeEach, expect, it } from 'vitest';
import { cloudRoutes } from './cloud/cloudRoutes.ts';
import { readExchanges } from './testing/devicesPage.ts';
import { connectTwoPhones, createDocumentedApp, listDocumentedCalls } from './testing/documentedApps.ts';
import { startTestHome, type TestHome } from './testing/startTestHome.ts';

// Developers rely on the examples in docs/devices.md. Each is sent to a simulated cloud. The tests also fail if a section
// has no examples.

let home: TestHome;
beforeEach(async () => {
  home = await startTestHome();
});
afterEach(() => home.close());

/*
 * The page shows calls, each with fields that the answer has:
 *
 *     GET /device/{Sofa lamp}/ping
 *     → {"type":"pong"}
 */
it('the cloud answers calls as documented', async () => {
  const app = createDocumentedApp(home); // the same for all calls, because some need what an earlier one has created

  for (const { sent, answer } of readExchanges('Calls')) {
    const response = await app.call(sent);

    // After a wrong answer, `expect.soft` goes on, so that a failure lists every wrong example.
    expect.soft(response.status, sent).toBeLessThan(300);
    if (answer) expect.soft(response.body, sent).toMatchObject(answer);
  }
});

/*
 * The page shows what one phone sends, and the event that the other phone receives. "…" stands for any value:
 *
 *     POST /device/{Sofa lamp}/command {"type":"request","status":"on"}
 *     → deviceState {"deviceId":"…","state":{"status":"on","connected":true}}
 */
it('the cloud sends events to the other phones of an account as documented', async () => {
  const phones = await connectTwoPhones(home);

  for (const example of readExchanges('Events')) {
    await phones.send(example.sent);

    await expect
      .poll(() => phones.receivedByOther(example.event!), { message: example.sent })
      .toMatchObject(example.answer as object);
  }
  phones.close();
});

it('every call for apps is documented', () => {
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
  const callsForApps = cloudRoutes
    .filter(({ path }) => !NOT_FOR_APPS.some((start) => path.startsWith(start)))
    .map(({ method, path }) => `${method} ${path}`);

  const documentedCalls = listDocumentedCalls();

  expect(callsForApps.filter((call) => !documentedCalls.includes(call))).toEqual([]);
});
