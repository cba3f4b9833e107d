import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { PretendDevice } from './testing/PretendDevice';
import { PretendHome } from './testing/PretendHome';

// If a newer lamp doesn't announce itself, the app can search for it. A search makes up to five attempts. Only one search
// runs at a time.

/** How long a search waits before each of its attempts. */
const INTERVAL = 7_000;

let home: PretendHome;
let lamp: PretendDevice;

beforeEach(async () => {
  home = new PretendHome();
  lamp = home.addUnannouncedDevice('kitchen-lamp');
  home.start();
  await vi.advanceTimersByTimeAsync(1_000);
});
afterEach(() => home.stop());

describe('the search for a lamp', () => {
  it('is not ended by a search for a device that is already connected', async () => {
    const connectedLamp = home.addNewerDevice('connected-lamp');
    home.announce(connectedLamp);
    await vi.advanceTimersByTimeAsync(0);
    expect(home.routeTo(connectedLamp)).toBe('local connected');

    home.searchFor(lamp);
    home.searchFor(connectedLamp); // does nothing, because there is nothing to find
    await vi.advanceTimersByTimeAsync(INTERVAL);

    expect(home.routeTo(lamp)).toBe('local connected');
  });

  it('ends when the app begins to search for another device', async () => {
    const otherLamp = home.addUnannouncedDevice('other-lamp');

    home.searchFor(lamp);
    home.searchFor(otherLamp);
    await vi.advanceTimersByTimeAsync(INTERVAL);

    expect(home.routeTo(lamp)).toBe('cloud connected');
    expect(home.routeTo(otherLamp)).toBe('local connected');
  });

  it('can succeed in its fifth attempt', async () => {
    lamp.isServing = false;
    home.searchFor(lamp);
    await vi.advanceTimersByTimeAsync(4 * INTERVAL);

    lamp.isServing = true;
    await vi.advanceTimersByTimeAsync(INTERVAL);

    expect(home.routeTo(lamp)).toBe('local connected');
  });

  it('ends after its fifth attempt', async () => {
    lamp.isServing = false;
    home.searchFor(lamp);
    await vi.advanceTimersByTimeAsync(5 * INTERVAL);

    lamp.isServing = true;
    await vi.advanceTimersByTimeAsync(10 * INTERVAL);

    expect(home.routeTo(lamp)).toBe('cloud connected');
  });
});
