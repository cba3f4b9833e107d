import { rm } from 'node:fs/promises';
import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { createDeferred } from '#/core/testing/createDeferred';
import { PhoneLostError, phoneEvents, phoneLink } from './phoneLink';
import { openStorage } from './storage';
import { connectTcp, listenTcp } from './tcp';
import { openChannel, startTestPhone, type TestPhone } from './testing/startTestPhone';

// The app runs in a browser page, and uses a phone for storage and sockets. Only the page that was opened last can use the
// phone. If that page loses its connection, it connects again.

let phone: TestPhone;
beforeEach(async () => {
  phone = await startTestPhone(); // also connects the app
});
afterEach(() => phone.close());

// While the app starts, it delays its calls to the phone, so that the first screen appears sooner.
describe('while the app delays its calls', () => {
  let endDelay: () => void;
  beforeEach(() => {
    const delay = createDeferred<void>();
    endDelay = delay.resolve;
    onTestFinished(() => endDelay());
    void phoneLink.delayCalls(delay.promise);
  });

  it('it can use its storage', async () => {
    const storage = openStorage('state');

    await storage.setItem('root', 'kept');

    expect(await storage.getItem('root')).toBe('kept');
  });

  it('it can’t start a server, which starts after the delay instead', async () => {
    const onStart = vi.fn();
    const onConnection = vi.fn();
    const starting = listenTcp(0, onConnection);
    starting.then(onStart, () => {}); // rejects if the phone ends first
    await openStorage('state').setItem('root', 'later than the server'); // the phone answers in order
    expect(onStart).not.toHaveBeenCalled();

    endDelay();

    const { port } = await starting;
    (await connectTcp({ host: phone.address, port })).destroy();
    await vi.waitFor(() => expect(onConnection).toHaveBeenCalledOnce());
  });
});

describe('after another page was opened, the app', () => {
  const states: string[] = [];

  beforeEach(async () => {
    states.length = 0;
    onTestFinished(phoneLink.onStateChange((state) => states.push(state)));
    await openPage('another page');
    await expect.poll(() => states).toEqual(['taken-over']);
  });

  it('can’t store anything any more', async () => {
    await expect(openStorage('state').setItem('root', 'new')).rejects.toThrow(PhoneLostError);
  });

  it('can’t open sockets any more', async () => {
    await expect(connectTcp({ host: phone.address, port: 80 })).rejects.toThrow(PhoneLostError);
  });

  it('doesn’t try to take the phone back', async () => {
    await new Promise((resolve) => setTimeout(resolve, 100)); // long enough to connect again

    expect(states).toEqual(['taken-over']);
  });
});

describe('a page that has lost its connection', () => {
  beforeEach(async () => {
    const { channel, onClose } = await openPage('old page');
    channel.close();
    await vi.waitFor(() => expect(onClose).toHaveBeenCalled());
  });

  it('can connect again', async () => {
    const { channel } = await openPage('old page', { isReturning: true });
    const messages: string[] = [];
    channel.onMessage((message) => messages.push(String(Buffer.from(message))));

    phone.setNetwork({ type: 'none' }); // the phone notifies only the page that is using it

    await expect.poll(() => messages).toEqual([expect.stringContaining('networkChanged')]);
  });

  it('can’t connect again while a newer page is using the phone', async () => {
    await openPage('new page');

    const { onClose } = await openPage('old page', { isReturning: true });

    await vi.waitFor(() => expect(onClose).toHaveBeenCalled());
  });
});

describe('an app whose phone loses all data while they are disconnected', () => {
  beforeEach(async () => {
    await phone.stop();
    await expect.poll(() => phoneLink.state).toBe('lost');
    await rm(phone.folder, { recursive: true });
  });

  it('restarts when it connects again', async () => {
    const restartApp = vi.fn();
    onTestFinished(phoneEvents.outdated.listen(restartApp)); // the app restarts on this event

    await phone.restart();

    await vi.waitFor(() => expect(restartApp).toHaveBeenCalled());
  });

  it('doesn’t store its old data when it connects again', async () => {
    const storing = openStorage('state').setItem('root', 'old data');
    storing.catch(() => {}); // rejects when the restarted app takes over the phone

    await phone.restart();

    const { channel } = await openPage('restarted app');
    await expect.poll(() => phoneLink.state).toBe('taken-over'); // the old page can't send anything any more
    phoneLink.attach(channel);
    expect(await openStorage('state').getItem('root')).toBeNull();
    expect(await openStorage('phone').getItem('last-page')).toBe('restarted app'); // a restarted phone reads this key
  });
});

/** Connects another page to the phone until the end of the test. */
async function openPage(name: string, { isReturning = false } = {}) {
  const channel = await openChannel(phone, name, isReturning);
  onTestFinished(() => channel.close());
  const onClose = vi.fn();
  channel.onClose(onClose);
  return { channel, onClose };
}
