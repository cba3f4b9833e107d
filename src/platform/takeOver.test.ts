import { afterEach, beforeEach, describe, expect, it, onTestFinished } from 'vitest';
import { PhoneLostError, phoneLink } from './phoneLink';
import { openStorage } from './storage';
import { connectTcp } from './tcp';
import { openChannel, startTestPhone, type TestPhone } from './testing/startTestPhone';

// The app runs in a browser page, and uses a phone for storage and sockets. Only the page that was opened last can use the
// phone.

let phone: TestPhone;
beforeEach(async () => {
  phone = await startTestPhone(); // also connects the app
});
afterEach(() => phone.close());

/** Connects another page to the phone, and waits until the app has noticed that. */
async function openAnotherPage() {
  const page = await openChannel(phone, 'another page');
  onTestFinished(() => page.close());
  await expect.poll(() => phoneLink.state).toBe('taken-over');
}

describe('after another page was opened, the app', () => {
  it('can’t store anything any more', async () => {
    const storage = openStorage('state');
    await storage.setItem('root', 'old');

    await openAnotherPage();

    await expect(storage.setItem('root', 'new')).rejects.toThrow(PhoneLostError);
  });

  it('can’t open sockets any more', async () => {
    await openAnotherPage();

    await expect(connectTcp({ host: phone.address, port: 80 })).rejects.toThrow(PhoneLostError);
  });

  it('doesn’t try to take the phone back', async () => {
    const states: string[] = [];
    onTestFinished(phoneLink.onStateChange((state) => states.push(state)));

    await openAnotherPage();
    await new Promise((resolve) => setTimeout(resolve, 100)); // long enough to connect again

    expect(states).toEqual(['taken-over']);
  });
});
