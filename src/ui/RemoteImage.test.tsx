/*
 * Checks both ways in which a failed picture comes back: after a delay, and when the network
 * returns. The setup lets a broken picture fail and disappear, so each test starts while a retry
 * is pending.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { NetworkState } from '#/platform/network';
import { phoneEvents } from '#/platform/phoneLink';
import { redraw } from '#/platform/testing/drawPage';
import { renderInKit } from './kitPage/renderInKit';
import { RemoteImage } from './RemoteImage';

const BROKEN_PICTURE = 'data:image/png,broken';

const findPicture = () => document.querySelector(`[style*="${BROKEN_PICTURE}"]`);

describe('a picture that has failed to load', () => {
  beforeEach(async () => {
    // Must happen before rendering, so that the retry timer is a fake one and runs only when a
    // test advances the clock.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    renderInKit(<RemoteImage uri={BROKEN_PICTURE} />);
    expect(findPicture()).not.toBeNull();
    await expect.poll(findPicture).toBeNull(); // the app removes it
    redraw(); // makes React run the effect that schedules the next attempt
  });
  afterEach(() => void vi.useRealTimers());

  it('is loaded again after a second', () => {
    vi.advanceTimersByTime(1000);
    redraw();

    expect(findPicture()).not.toBeNull();
  });

  // The clock stands still here, so only the network event can cause the retry.
  it('is loaded again as soon as the phone is online', () => {
    phoneEvents.networkChanged.emit({ isInternetReachable: true } as NetworkState);
    redraw();

    expect(findPicture()).not.toBeNull();
  });
});
