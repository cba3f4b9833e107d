import { readdir, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { type PhoneChannel, PhoneLostError, phoneEvents, phoneLink } from './phoneLink';
import { openStorage } from './storage';
import { connectTcp, listenTcp } from './tcp';
import { openChannel, startTestPhone, type TestPhone } from './testing/startTestPhone';

let phone: TestPhone;
beforeEach(async () => {
  phone = await startTestPhone();
});
afterEach(() => phone.close());

/** Connects another page to the phone. `isReturning` means that it was connected before. */
async function connectPage(name: string, { isReturning = false } = {}): Promise<PhoneChannel> {
  const channel = await openChannel(phone, name, isReturning);
  onTestFinished(() => channel.close());
  return channel;
}

const untilClosed = (channel: PhoneChannel) => new Promise<void>((resolve) => channel.onClose(resolve));
const wait = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds));

describe('a page that loses the phone to a newer one', () => {
  it('can neither store anything nor use its sockets', async () => {
    const { port } = await listenTcp(0, () => {});
    const storage = openStorage('state');
    await storage.setItem('root', 'of the older page');

    await connectPage('newer');
    await expect.poll(() => phoneLink.state).toBe('taken-over');

    await expect(storage.setItem('root', 'stale')).rejects.toThrow(PhoneLostError);
    await expect(connectTcp({ host: phone.address, port })).rejects.toThrow(PhoneLostError);
  });

  it('doesn’t try to take it back', async () => {
    const states: string[] = [];
    onTestFinished(phoneLink.onStateChange((state) => states.push(state)));
    await connectPage('newer');
    await expect.poll(() => states).toContain('taken-over');

    await wait(100);

    expect(states).toEqual(['taken-over']);
  });
});

describe('a page that has lost its connection', () => {
  it('is refused if another page has connected since', async () => {
    await connectPage('newer');

    const older = await connectPage('older', { isReturning: true });
    older.onMessage(() => {});

    await untilClosed(older);
  });

  it('can connect again if no other page has done so since', async () => {
    const first = await connectPage('newer');
    first.close();
    await untilClosed(first);

    const again = await connectPage('newer', { isReturning: true });
    const onClose = vi.fn();
    again.onClose(onClose);
    await wait(30);

    expect(onClose).not.toHaveBeenCalled();
  });

  it("restarts if the phone's data is gone, and stores nothing of the old home", async () => {
    const restart = new Promise<void>((resolve) => phoneEvents.outdated.listen(resolve));
    await phone.stop();
    await rm(phone.folder, { recursive: true });
    openStorage('state')
      .setItem('root', 'of the old home')
      .catch(() => {}); // never sent, since the page has to restart

    await phone.restart();
    await restart;

    expect(await readdir(join(phone.folder, 'storage'))).toEqual([]);
  });
});
