import { afterEach, beforeEach, expect, it } from 'vitest';
import { requireExchanges } from './testing/devicesPage.ts';
import {
  connectTwoPhones,
  createDocumentedApp,
  listCallsForApps,
  listDocumentedCalls,
} from './testing/documentedApps.ts';
import { findWrongExamples } from './testing/findWrongExamples.ts';
import { startTestHome, type TestHome } from './testing/startTestHome.ts';

// The page docs/devices.md shows developers how an app uses the cloud. These tests try its examples with a simulated
// cloud.

let home: TestHome;
beforeEach(async () => {
  home = await startTestHome();
});
afterEach(() => home.close());

// An example is a call, and what the cloud answers:
//
//     GET /device/{Sofa lamp}/ping
//     → {"type":"pong"}
it('the page shows what the cloud really answers', async () => {
  const app = createDocumentedApp(home);

  // Some calls need what an earlier one has created. So if several are wrong, look at the first one.
  expect(await findWrongExamples('Calls', app, { mayOmitAnswers: true })).toEqual([]);
});

it('the page mentions all calls for apps', () => {
  const documentedCalls = listDocumentedCalls();

  const missingCalls = listCallsForApps().filter((call) => !documentedCalls.includes(call));

  expect(missingCalls).toEqual([]);
});

// An example is what one phone sends, and the event that the user's other phones get from the cloud:
//
//     publishSettings {"customerId":"{account}","timers":[]}
//     → syncSettings {"timers":[]}
it('the page shows what a phone really gets when another phone sends something', async () => {
  const { phone, otherPhone } = await connectTwoPhones(home);

  for (const { sent, event, answer } of requireExchanges('Events')) {
    await phone.send(sent);

    await expect
      .poll(() => otherPhone.lastPayloadOf(event!), { message: `docs/devices.md: ${sent}` })
      .toMatchObject(answer as object);
  }
});
