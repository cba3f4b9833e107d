import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { appService } from './appService';
import { fakeCloud } from './testing/fakeCloud';

vi.mock('#/platform/http', () => import('./testing/fakeCloud'));
vi.mock('#/platform/storage', () => import('../testing/fakeStorage'));

beforeEach(() => fakeCloud.reset());

describe('the cloud', () => {
  it('is available if it responds', async () => {
    expect(await appService.checkInternetConnection()).toBe(true);
  });

  it('is not available if it responds with an error', async () => {
    fakeCloud.respond.mockResolvedValue({ status: 503 });
    expect(await appService.checkInternetConnection()).toBe(false);
  });

  it('is not available if it can’t be reached', async () => {
    fakeCloud.respond.mockRejectedValue(new Error('Network Error'));
    expect(await appService.checkInternetConnection()).toBe(false);
  });
});

describe('if the cloud accepts a request but never responds', () => {
  beforeEach(() => {
    vi.useFakeTimers();
    fakeCloud.respond.mockImplementation(rejectAfterTimeout);
  });
  afterEach(() => void vi.useRealTimers());

  it.each([
    [
      'the download of a theme’s picture',
      () => appService.downloadBackgroundImage('http://host/skin.png', 'theme'),
    ],
    ['the request for a product’s configuration', () => appService.getDeviceConfig('product')],
    ['the check whether the cloud is available', () => appService.checkInternetConnection()],
  ])('%s ends within a minute', async (_, send) => {
    const onEnd = vi.fn();
    void send().then(onEnd, onEnd); // a failure is an end, too
    await vi.advanceTimersByTimeAsync(60_000);
    expect(onEnd).toHaveBeenCalledOnce();
  });
});

/** Rejects when the request's own timeout has expired. A request without a timeout waits forever. */
function rejectAfterTimeout({ timeout }: { timeout?: number }) {
  return new Promise<never>((_, reject) => {
    if (timeout) setTimeout(reject, timeout, new Error('timeout'));
  });
}
