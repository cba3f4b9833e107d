import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { requestJson } from './request';
import { fakeCloud } from './testing/fakeCloud';

vi.mock('#/platform/http', () => import('./testing/fakeCloud'));

beforeEach(() => {
  fakeCloud.reset();
  vi.useFakeTimers(); // so that no time passes during a test
});
afterEach(() => void vi.useRealTimers());

// A request can wait before it is sent, for example while the phone is asleep.
describe('a request with a timeout of 11 seconds', () => {
  function sendAfterWaiting(seconds: number) {
    const requestedAt = Date.now() - seconds * 1_000;
    return requestJson({ method: 'POST', url: 'http://home/', requestedAt, timeout: 11_000 });
  }

  it('has only 6 seconds left after it has waited for 5 seconds', async () => {
    await sendAfterWaiting(5);
    expect(fakeCloud.requests).toMatchObject([{ timeout: 6_000 }]);
  });

  it('is not sent after it has waited for a minute', async () => {
    await expect(sendAfterWaiting(60)).rejects.toThrow('timeout of 11000 ms exceeded');
    expect(fakeCloud.requests).toEqual([]);
  });
});
