import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { NetworkState } from '#/platform/network';
import { phoneEvents } from '#/platform/phoneLink';
import { redraw } from '#/platform/testing/drawPage';
import { renderInKit } from './kitPage/renderInKit';
import { RemoteImage } from './RemoteImage';

describe('a picture that failed to load', () => {
  let address: string;
  /** Finds the picture, which is drawn as the background of an element. */
  const shownPicture = () => document.querySelector(`[style*="${address}"]`);

  beforeEach(async () => {
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    address = createPicture();
    const failure = failNextLoad();
    renderInKit(<RemoteImage uri={address} />);
    await failure;
    redraw(); // otherwise React takes a moment until the picture listens for the network and the retry
    expect(shownPicture()).toBeNull();
  });
  afterEach(() => void vi.useRealTimers());

  it('is loaded again after a second', async () => {
    vi.advanceTimersByTime(1000);

    await expectPicture();
  });

  it('is loaded again as soon as the phone is online', async () => {
    phoneEvents.networkChanged.emit({ isInternetReachable: true } as NetworkState);

    await expectPicture();
  });

  /** Expects the picture to appear now, without any later retry. */
  async function expectPicture() {
    vi.useRealTimers(); // with a fake clock, `expect.poll` would advance it, and cause the next retry
    await expect.poll(shownPicture).not.toBeNull();
  }
});

/** Creates a picture with an address of its own, because the browser remembers which addresses it has loaded. */
function createPicture(): string {
  const drawing = '<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"/>';
  return URL.createObjectURL(new Blob([drawing], { type: 'image/svg+xml' }));
}

/** Makes the next attempt to load a picture fail. Resolves when it has failed. */
function failNextLoad(): Promise<void> {
  return new Promise((resolve) => {
    class FailingImage {
      onerror = () => {};

      set src(_address: string) {
        vi.unstubAllGlobals(); // only this attempt fails, later ones load as usual
        queueMicrotask(() => {
          this.onerror();
          resolve();
        });
      }
    }
    vi.stubGlobal('Image', FailingImage);
  });
}
