import { beforeEach, expect, it, vi } from 'vitest';
import { requestJson } from './request';
import { fakeCloud } from './testing/fakeCloud';

vi.mock('#/platform/http', () => import('./testing/fakeCloud'));

beforeEach(() => fakeCloud.reset());

it('a request that has expired while the phone was asleep is not sent', async () => {
  const aMinuteAgo = Date.now() - 60_000;
  const expired = requestJson({
    method: 'POST',
    url: 'http://home/',
    requestedAt: aMinuteAgo,
    timeout: 11_000,
  });
  await expect(expired).rejects.toThrow('timeout of 11000 ms exceeded');
  expect(fakeCloud.requests).toEqual([]);
});
