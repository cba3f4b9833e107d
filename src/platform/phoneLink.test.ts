import { afterEach, beforeEach, expect, it } from 'vitest';
import { phoneLink } from './phoneLink';
import { openStorage } from './storage';
import { connectTcp, listenTcp } from './tcp';
import { startTestPhone, type TestPhone } from './testing/startTestPhone';

let phone: TestPhone;
beforeEach(async () => {
  phone = await startTestPhone();
});
afterEach(() => phone.close());

it('reads stored data while other calls are held back, and sends those calls afterwards', async () => {
  let release = () => {};
  void phoneLink.delayCalls(new Promise((resolve) => (release = resolve)));
  let connections = 0;
  const listening = listenTcp(0, () => connections++);
  const connecting = listening.then(({ port }) => connectTcp({ host: phone.address, port }));
  const state = openStorage('state');
  await state.setItem('root', 'kept');
  expect(await state.getItem('root')).toBe('kept');
  expect(await Promise.race([listening, 'waits'])).toBe('waits');
  release();
  (await connecting).destroy();
  await expect.poll(() => connections).toBe(1);
});
