import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { NetworkState } from '#/platform/network';
import { phoneEvents } from '#/platform/phoneLink';
import { redraw } from '#/platform/testing/drawPage';
import { renderInKit } from './kitPage/renderInKit';
import { RemoteImage } from './RemoteImage';

describe('a picture that failed to load', () => {
  let address: string;
  const shownPicture = () => document.querySelector(`[style*="${address}"]`);

  beforeEach(async () => {
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    address = createPicture();
    const failure = failFirstLoad(address);
    renderInKit(<RemoteImage uri={address} />);
    await failure;
    redraw();
    expect(shownPicture()).toBeNull();
  });
  afterEach(() => {
    vi.useRealTimers();
    vi.restoreAllMocks();
  });

  it('is loaded again after a second', async () => {
    vi.advanceTimersByTime(1000);

    await expectPicture();
  });

  it('is loaded again as soon as the phone is online', async () => {
    phoneEvents.networkChanged.emit({ isInternetReachable: true } as NetworkState);

    await expectPicture();
  });

  async function expectPicture() {
    vi.useRealTimers(); // `expect.poll` advances a fake clock, so the picture would be loaded again in any case
    await expect.poll(shownPicture).not.toBeNull();
  }
});

/** Creates a picture with an address of its own, because the browser remembers which addresses it has loaded. */
function createPicture(): string {
  const drawing = '<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"/>';
  return URL.createObjectURL(new Blob([drawing], { type: 'image/svg+xml' }));
}

/** Lets the first request for a picture fail, and resolves when it has failed. */
function failFirstLoad(picture: string): Promise<void> {
  const source = Object.getOwnPropertyDescriptor(HTMLImageElement.prototype, 'src')!;
  return new Promise((resolve) => {
    let hasFailed = false;
    vi.spyOn(HTMLImageElement.prototype, 'src', 'set').mockImplementation(function (
      this: HTMLImageElement,
      address: string,
    ) {
      if (address !== picture || hasFailed) {
        source.set!.call(this, address);
        return;
      }
      hasFailed = true;
      queueMicrotask(() => {
        this.dispatchEvent(new Event('error'));
        resolve();
      });
    });
  });
}
