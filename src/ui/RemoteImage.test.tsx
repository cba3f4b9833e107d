import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { NetworkState } from '#/platform/network';
import { phoneEvents } from '#/platform/phoneLink';
import { redraw } from '#/platform/testing/drawPage';
import { renderInKit } from './kitPage/renderInKit';
import { RemoteImage } from './RemoteImage';

describe('a picture that failed to load', () => {
  let address: string;

  beforeEach(async () => {
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] }); // no retry before a test lets time pass
    address = createPicture();
    const firstFailure = letPicturesFail();
    renderInKit(<RemoteImage uri={address} />);
    await firstFailure;
    redraw(); // lets the app react to the failure now, instead of some milliseconds later
    expect(findPicture()).toBeNull();

    letPicturesLoad();
  });
  afterEach(() => void vi.useRealTimers());

  it('is loaded again after a second', async () => {
    vi.advanceTimersByTime(1000);
    preventLaterRetries(); // they would also load the picture

    await expect.poll(findPicture).not.toBeNull();
  });

  it('is loaded again as soon as the phone reports that the internet is reachable', async () => {
    phoneEvents.networkChanged.emit({ isInternetReachable: true } as NetworkState);
    preventLaterRetries(); // such as the one after a second

    await expect.poll(findPicture).not.toBeNull();
  });

  /** Removes the fake timers, and with them the app's timer for the next retry. */
  const preventLaterRetries = () => vi.useRealTimers();

  /** Finds the picture, which is drawn as the background of an element. */
  const findPicture = () => document.querySelector(`[style*="${address}"]`);
});

/** Creates a picture with an address of its own, because the browser remembers which addresses it has loaded. */
function createPicture(): string {
  const drawing = '<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"/>';
  return URL.createObjectURL(new Blob([drawing], { type: 'image/svg+xml' }));
}

/** Makes all pictures fail to load. Resolves when the first one has failed. */
function letPicturesFail(): Promise<void> {
  return new Promise((resolve) => {
    class FailingImage {
      onerror = () => {};

      /** The app sets the address to load a picture. */
      set src(_address: string) {
        queueMicrotask(() => {
          this.onerror();
          resolve();
        });
      }
    }
    vi.stubGlobal('Image', FailingImage);
  });
}

/** Ends the effect of `letPicturesFail`. */
const letPicturesLoad = () => vi.unstubAllGlobals();
