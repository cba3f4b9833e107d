import { createServer } from 'node:http';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { listen } from '../../phone/testing/listen';
import { ping } from './network';
import { startTestPhone, type TestPhone } from './testing/startTestPhone';

const REACHABLE_LAMP = '127.0.20.7';
const UNPLUGGED_LAMP = '127.0.20.8';
/** The home never answers whether this lamp is reachable. */
const SLOW_LAMP = '127.0.20.9';

let phone: TestPhone;

beforeEach(async () => {
  // The phone asks the simulated home whether a lamp is reachable.
  const home = createServer((request, response) => {
    const address = request.url?.replace('/reachable/', '');
    if (address !== SLOW_LAMP) response.end(JSON.stringify({ reachable: address === REACHABLE_LAMP }));
  });
  phone = await startTestPhone({ home: `http://127.0.0.1:${await listen(home, '127.0.0.1')}` });
});
afterEach(() => phone.close());

describe('a ping', () => {
  it('returns the response time of a lamp that is reachable', async () => {
    expect(await ping(REACHABLE_LAMP)).toBeGreaterThan(0);
  });

  it('returns null if the lamp is unplugged', async () => {
    expect(await ping(UNPLUGGED_LAMP)).toBeNull();
  });

  it('returns null if there is no answer before its timeout', async () => {
    const start = performance.now();
    expect(await ping(SLOW_LAMP, 30)).toBeNull();
    expect(performance.now() - start).toBeLessThan(1000); // the default timeout
  });
});
