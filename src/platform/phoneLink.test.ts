import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { phoneLink } from './phoneLink';
import { openStorage } from './storage';
import { connectTcp, listenTcp, type TcpServer } from './tcp';
import { startTestPhone, type TestPhone } from './testing/startTestPhone';

let phone: TestPhone;
beforeEach(async () => {
  phone = await startTestPhone();
});
afterEach(() => phone.close());

describe('while the page delays its calls', () => {
  let endDelay: () => void;
  let listening: Promise<TcpServer>;
  let connections: number;

  beforeEach(() => {
    void phoneLink.delayCalls(new Promise((resolve) => (endDelay = resolve)));
    connections = 0;
    listening = listenTcp(0, () => connections++);
    return () => endDelay();
  });

  it('it can still use its storage', async () => {
    const storage = openStorage('state');
    await storage.setItem('root', 'kept');

    expect(await storage.getItem('root')).toBe('kept');
    expect(await Promise.race([listening, 'still delayed'])).toBe('still delayed');
  });

  it('no other call is lost', async () => {
    endDelay();

    const { port } = await listening;
    (await connectTcp({ host: phone.address, port })).destroy();
    await expect.poll(() => connections).toBe(1);
  });
});
