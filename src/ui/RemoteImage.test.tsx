import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { NetworkState } from '#/platform/network';
import { phoneEvents } from '#/platform/phoneLink';
import { redraw } from '#/platform/testing/drawPage';
import { renderInKit } from './kitPage/renderInKit';
import { RemoteImage } from './RemoteImage';

const BROKEN_PICTURE = 'data:image/png,broken';

/** Returns whether the picture is on the page. The app removes it when it has failed to load. */
function isOnPage(): boolean {
  redraw(); // with all changes until now
  return document.querySelector(`[style*="${BROKEN_PICTURE}"]`) !== null;
}

describe('a picture that has failed to load', () => {
  beforeEach(async () => {
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    renderInKit(<RemoteImage uri={BROKEN_PICTURE} />);
    expect(isOnPage()).toBe(true);
    await expect.poll(isOnPage).toBe(false);
  });
  afterEach(() => void vi.useRealTimers());

  it('is loaded again after a second', () => {
    vi.advanceTimersByTime(1000);

    expect(isOnPage()).toBe(true);
  });

  it('is loaded again as soon as the phone is online', () => {
    phoneEvents.networkChanged.emit({ isInternetReachable: true } as NetworkState);

    expect(isOnPage()).toBe(true);
  });
});
