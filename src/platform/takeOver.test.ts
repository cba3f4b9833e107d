import { readdir, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, it, onTestFinished } from 'vitest';
import { type PhoneChannel, PhoneLostError, phoneEvents, phoneLink } from './phoneLink';
import { openStorage } from './storage';
import { connectTcp, listenTcp } from './tcp';
import { openChannel, startTestPhone, type TestPhone } from './testing/startTestPhone';

// Only one page can use the phone at a time: the one that was opened last. In these tests, the modules of the app
// (`phoneLink`, `openStorage`, …) belong to the first page. The tests open further pages themselves.

let phone: TestPhone;
beforeEach(async () => {
  phone = await startTestPhone(); // also connects the first page
});
afterEach(() => phone.close());

describe('the first page, if a second one is opened', () => {
  it('can’t store anything any more', async () => {
    const storage = openStorage('state');
    await storage.setItem('root', 'from the first page');

    await openPage('second');
    await expect.poll(() => phoneLink.state).toBe('taken-over');

    await expect(storage.setItem('root', 'stale')).rejects.toThrow(PhoneLostError);
  });

  it('can’t use sockets any more', async () => {
    const { port } = await listenTcp(0, () => {});

    await openPage('second');
    await expect.poll(() => phoneLink.state).toBe('taken-over');

    await expect(connectTcp({ host: phone.address, port })).rejects.toThrow(PhoneLostError);
  });

  it('doesn’t try to take the phone back', async () => {
    const states: string[] = [];
    onTestFinished(phoneLink.onStateChange((state) => states.push(state)));
    await openPage('second');
    await expect.poll(() => states).toContain('taken-over');

    await wait(100); // long enough to connect again

    expect(states).toEqual(['taken-over']);
  });
});

describe('a page that connects again after it has lost its connection', () => {
  it('is refused if another page was opened in the meantime', async () => {
    await disconnect(await openPage('second'));
    await openPage('third');

    const secondPage = await reconnectPage('second');

    await expect.poll(() => secondPage.isConnected).toBe(false);
  });

  it('is accepted if no other page was opened in the meantime', async () => {
    await disconnect(await openPage('second'));

    const secondPage = await reconnectPage('second');

    await wait(100); // long enough for the phone to refuse it
    expect(secondPage.isConnected).toBe(true);
  });

  it('restarts if the phone’s data is gone, and stores nothing of the old home', async () => {
    const restarting = new Promise<void>((resolve) => phoneEvents.outdated.listen(resolve));
    await phone.stop();
    await rm(phone.folder, { recursive: true });
    openStorage('state')
      .setItem('root', 'of the old home')
      .catch(() => {}); // never sent, since the page has to restart

    await phone.restart(); // the first page connects again
    await restarting;

    expect(await readdir(join(phone.folder, 'storage'))).toEqual([]);
  });
});

interface OtherPage {
  isConnected: boolean;
  channel: PhoneChannel;
}

/** Opens another page, which takes the phone over. */
const openPage = (name: string) => connectPage(name, false);

/** Connects a page that was opened before. */
const reconnectPage = (name: string) => connectPage(name, true);

async function connectPage(name: string, isReturning: boolean): Promise<OtherPage> {
  const channel = await openChannel(phone, name, isReturning);
  onTestFinished(() => channel.close());
  const page = { isConnected: true, channel };
  channel.onClose(() => {
    page.isConnected = false;
  });
  return page;
}

async function disconnect(page: OtherPage): Promise<void> {
  page.channel.close();
  await expect.poll(() => page.isConnected).toBe(false);
}

const wait = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds));
