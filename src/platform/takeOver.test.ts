import { readdir, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, it, onTestFinished } from 'vitest';
import { type PhoneChannel, PhoneLostError, phoneEvents, phoneLink } from './phoneLink';
import { openStorage } from './storage';
import { connectTcp, listenTcp } from './tcp';
import { openChannel, startTestPhone, type TestPhone } from './testing/startTestPhone';

// Only the page that was opened last can use the phone.

/** The app's global functions. They share the connection that `startTestPhone` opens, so they count as one page. */
const firstPage = { openStorage, listenTcp, connectTcp, connection: phoneLink, events: phoneEvents };

let phone: TestPhone;
beforeEach(async () => {
  phone = await startTestPhone(); // also connects the first page
});
afterEach(() => phone.close());

describe('the first page, if a second one is opened', () => {
  it('can’t store anything any more', async () => {
    const storage = firstPage.openStorage('state');
    await storage.setItem('root', 'from the first page');

    await openPage('second');
    await expect.poll(() => firstPage.connection.state).toBe('taken-over');

    await expect(storage.setItem('root', 'stale')).rejects.toThrow(PhoneLostError);
  });

  it('can’t use sockets any more', async () => {
    const { port } = await firstPage.listenTcp(0, () => {});

    await openPage('second');
    await expect.poll(() => firstPage.connection.state).toBe('taken-over');

    await expect(firstPage.connectTcp({ host: phone.address, port })).rejects.toThrow(PhoneLostError);
  });

  it('doesn’t try to take the phone back', async () => {
    const states: string[] = [];
    onTestFinished(firstPage.connection.onStateChange((state) => states.push(state)));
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
});

describe('the first page, if the phone’s data is deleted while the page is disconnected', () => {
  it('restarts instead of storing its old data', async () => {
    // The app restarts the page on this event.
    const restart = new Promise<void>((resolve) => firstPage.events.outdated.listen(resolve));
    await phone.stop();
    await rm(phone.folder, { recursive: true });
    const writing = firstPage.openStorage('state').setItem('root', 'old data'); // waits for the next connection
    writing.catch(() => {}); // the phone never accepts the old data, so this fails when the phone is closed

    await phone.restart(); // the first page connects again
    await restart;

    await wait(100); // long enough to store the old data
    expect(await readdir(join(phone.folder, 'storage'))).toEqual([]);
  });
});

interface OtherPage {
  isConnected: boolean;
  channel: PhoneChannel;
}

/** Opens another page, which takes the phone over. */
const openPage = (name: string) => connectPage(name, { isReturning: false });

/** Connects a page that was opened before. */
const reconnectPage = (name: string) => connectPage(name, { isReturning: true });

async function connectPage(name: string, { isReturning }: { isReturning: boolean }): Promise<OtherPage> {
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
