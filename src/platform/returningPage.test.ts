import { afterEach, beforeEach, expect, it, onTestFinished } from 'vitest';
import { openChannel, startTestPhone, type TestPhone } from './testing/startTestPhone';

// The app runs in a browser page, and uses a phone. Only one page at a time can use the phone. If that page loses its
// connection, it connects again.

let phone: TestPhone;
beforeEach(async () => {
  phone = await startTestPhone();
});
afterEach(() => phone.close());

it('a page can connect again', async () => {
  await openAndDisconnect('old page');

  const oldPage = await connectPage('old page', { isReturning: true });

  await wait(100); // long enough for the phone to refuse the page
  expect(oldPage.isConnected).toBe(true);
});

it('a page can’t connect again while a newer page is using the phone', async () => {
  await openAndDisconnect('old page');
  await connectPage('new page', { isReturning: false });

  const oldPage = await connectPage('old page', { isReturning: true });

  await expect.poll(() => oldPage.isConnected).toBe(false);
});

async function openAndDisconnect(name: string) {
  const page = await connectPage(name, { isReturning: false });
  page.disconnect();
  await expect.poll(() => page.isConnected).toBe(false);
}

async function connectPage(name: string, { isReturning }: { isReturning: boolean }) {
  const channel = await openChannel(phone, name, isReturning);
  onTestFinished(() => channel.close());
  const page = { isConnected: true, disconnect: () => channel.close() };
  channel.onClose(() => {
    page.isConnected = false;
  });
  return page;
}

const wait = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds));
