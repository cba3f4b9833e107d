import { readdir, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { type PhoneChannel, PhoneLostError, phoneEvents, phoneLink } from './phoneLink';
import { openStorage } from './storage';
import { connectTcp, listenTcp } from './tcp';
import { openChannel, startTestPhone, type TestPhone } from './testing/startTestPhone';

let phone: TestPhone;
let other: PhoneChannel | undefined;
beforeEach(async () => {
  phone = await startTestPhone();
});
afterEach(async () => {
  other?.close();
  await phone.close();
});

const closed = (channel: PhoneChannel) => new Promise<void>((resolve) => channel.onClose(resolve));

it('gives the phone to a newer page; the older one loses all it had open and stores nothing more', async () => {
  const server = await listenTcp(0, () => {});
  const state = openStorage('state');
  await state.setItem('root', 'of the older page');
  other = await openChannel(phone, 'newer');

  await expect.poll(() => phoneLink.state).toBe('taken-over');
  await expect(state.setItem('root', 'stale')).rejects.toThrow(PhoneLostError);
  await expect(connectTcp({ host: phone.address, port: server.port })).rejects.toThrow(PhoneLostError);
  await new Promise((resolve) => setTimeout(resolve, 100)); // it does not fight for the phone
  expect(phoneLink.state).toBe('taken-over');
});

it('lets nothing of the old home into a phone whose data are gone, and tells the page to begin anew', async () => {
  const told = new Promise<void>((resolve) => phoneEvents.outdated.listen(resolve));
  await phone.stop();
  await rm(phone.folder, { recursive: true });
  openStorage('state')
    .setItem('root', 'of the old home')
    .catch(() => {}); // the page is over before it comes to anything
  await Promise.all([phone.restart(), told]);
  expect(await readdir(join(phone.folder, 'storage'))).toEqual([]);
});

it('gives a lost connection back to the page that had it, but not to one that was followed by another', async () => {
  other = await openChannel(phone, 'newer');
  const older = await openChannel(phone, 'older', true);
  older.onMessage(() => {});
  await closed(older);

  other.close();
  await closed(other);
  const again = await openChannel(phone, 'newer', true);
  let isClosed = false;
  again.onClose(() => {
    isClosed = true;
  });
  await new Promise((resolve) => setTimeout(resolve, 30));
  expect(isClosed).toBe(false);
  again.close();
});
