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

/** While the app starts, it delays its calls to the phone, so that the first screen appears sooner. */
describe('while the app delays its calls', () => {
  let endDelay: () => void;
  let server: TcpServer | 'still delayed';
  let connections: number;
  let starting: Promise<unknown>;

  beforeEach(() => {
    void phoneLink.delayCalls(new Promise((resolve) => (endDelay = resolve)));
    connections = 0;
    server = 'still delayed';
    starting = listenTcp(0, () => connections++).then((started) => {
      server = started;
    });
    starting.catch(() => {}); // rejects if the phone ends first
    return () => endDelay();
  });

  it('it can already use its storage, but can’t start a server', async () => {
    const storage = openStorage('state');
    await storage.setItem('root', 'kept');

    expect(await storage.getItem('root')).toBe('kept');
    expect(server).toBe('still delayed');
  });

  it('no call is lost: a server starts when the delay ends', async () => {
    endDelay();
    await starting;

    const { port } = server as TcpServer;
    (await connectTcp({ host: phone.address, port })).destroy();
    await expect.poll(() => connections).toBe(1);
  });
});
