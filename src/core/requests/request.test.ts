import { expect, it } from 'vitest';
import { requestJson } from './request';

it('never sends a request that has expired while the phone was asleep', async () => {
  const late = requestJson({
    method: 'POST',
    url: 'http://home/',
    timeout: 11_000,
    requestedAt: Date.now() - 60_000,
  });
  await expect(late).rejects.toThrow('timeout of 11000 ms exceeded');
});
