import { afterEach, beforeEach, expect, it } from 'vitest';
import { cloudRoutes } from './cloud/cloudRoutes.ts';
import { requireExchanges } from './testing/devicesPage.ts';
import { connectTwoPhones, createDocumentedApp, listDocumentedCalls } from './testing/documentedApps.ts';
import { startTestHome, type TestHome } from './testing/startTestHome.ts';

// Developers rely on docs/devices.md. The tests send its examples to a simulated cloud, with the lamp's id in place of
// "{Sofa lamp}".

let home: TestHome;
beforeEach(async () => {
  home = await startTestHome();
});
afterEach(() => home.close());

// The page shows calls, and fields that the answers have:
//
//     GET /device/{Sofa lamp}/ping
//     → {"type":"pong"}
it('the cloud answers calls as documented', async () => {
  const app = createDocumentedApp(home); // a single app, because some calls need what an earlier one has created

  for (const { sent, answer } of requireExchanges('Calls')) {
    const response = await app.call(sent);

    const example = `docs/devices.md: ${sent}`;
    expect.soft(response.status, example).toBeLessThan(300);
    if (answer) expect.soft(response.body, example).toMatchObject(answer);
  }
});

// The page shows what one phone sends, and the event that the other phone receives. "…" stands for any value:
//
//     POST /device/{Sofa lamp}/command {"type":"request","status":"on"}
//     → deviceState {"deviceId":"…","state":{"status":"on","connected":true}}
it('the cloud sends events to the other phones of an account as documented', async () => {
  const phones = await connectTwoPhones(home);

  for (const example of requireExchanges('Events')) {
    await phones.send(example.sent);

    await expect
      .poll(() => phones.receivedByOther(example.event!), { message: `docs/devices.md: ${example.sent}` })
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
