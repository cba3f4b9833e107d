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

it("gives the phone to a newer page, after which the older one has nothing open and can't store anything", async () => {
  const server = await listenTcp(0, () => {});
  const state = openStorage('state');
  await state.setItem('root', 'of the older page');
  other = await openChannel(phone, 'newer');

  await expect.poll(() => phoneLink.state).toBe('taken-over');
  await expect(state.setItem('root', 'stale')).rejects.toThrow(PhoneLostError);
  await expect(connectTcp({ host: phone.address, port: server.port })).rejects.toThrow(PhoneLostError);
  await new Promise((resolve) => setTimeout(resolve, 100)); // the older page doesn't reconnect
  expect(phoneLink.state).toBe('taken-over');
});

it("restarts the page if the phone's data is gone, and stores nothing of the old home", async () => {
  const outdated = new Promise<void>((resolve) => phoneEvents.outdated.listen(resolve));
  await phone.stop();
  await rm(phone.folder, { recursive: true });
  openStorage('state')
    .setItem('root', 'of the old home')
    .catch(() => {}); // never sent, since the page has to restart
  await Promise.all([phone.restart(), outdated]);
  expect(await readdir(join(phone.folder, 'storage'))).toEqual([]);
});

it('lets a page reconnect only if no other page has connected since', async () => {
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
