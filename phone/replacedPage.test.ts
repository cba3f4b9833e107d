import { afterAll, beforeAll, expect, it } from 'vitest';
import { startAnsweringLamp } from './testing/answeringLamp.ts';
import { openPage } from './testing/openPage.ts';
import { type PhoneWithApp, startPhoneWithApp } from './testing/startPhoneWithApp.ts';

// Pages of the app let the phone search for lamps. The phone serves only one page at a time: the one that was opened last.

let phone: PhoneWithApp;
beforeAll(async () => {
  phone = await startPhoneWithApp();
});
afterAll(() => phone.close());

const LAMPS = `_next${process.pid}._tcp`; // no other lamp on this machine has this type

it('a new page still finds lamps when the old page disconnects late', async () => {
  const oldPage = await openPage(phone, 'old-page');
  await oldPage.call('mdnsScan', LAMPS);
  oldPage.freeze(); // so it stays connected when the phone begins to serve the new page
  const newPage = await openPage(phone, 'new-page');
  await newPage.call('mdnsScan', LAMPS);

  oldPage.disconnect(); // ends the search of the old page, but must not end that of the new one
  startAnsweringLamp({ type: LAMPS, port: 3333 });

  expect(await newPage.nextEvent()).toMatchObject({ method: 'mdnsFound', args: [LAMPS, { port: 3333 }] });
});
