import { afterEach, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { takeRequests } from '../../testing/requests';
import { openVacuums } from './testing/openVacuums';

// The numbers that vacuums use for their modes.
const SPOT = 6;
const SURFACE_ECO = 2;

const button = (name: string) => page.getByRole('button', { name });

afterEach(() => void vi.useRealTimers());

it('if the user quickly tries several modes, the vacuum gets only the first and the last', async () => {
  const home = openVacuums('vacuum');
  home.showVacuum('vacuum');
  await button('PUVRA MODE').click();
  await expect.element(button('Spot')).toBeVisible();
  stopClock();

  press('Spot');
  expect(takeRequests(home)).toEqual([{ to: 'vacuum', workingmode: SPOT }]);

  press('Corners & Edges');
  vi.advanceTimersByTime(400);
  press('Surface Eco');

  // The vacuum gets the last mode when the user has pressed nothing else for a second.
  vi.advanceTimersByTime(999);
  expect(takeRequests(home)).toEqual([]);
  vi.advanceTimersByTime(1);
  expect(takeRequests(home)).toEqual([{ to: 'vacuum', workingmode: SURFACE_ECO }]);
});

/** From now on, time passes only when the test advances it. The browser needs its other timers. */
function stopClock() {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
}

/** Presses a button from within the page, because real clicks need a running clock. */
function press(name: string) {
  (button(name).element() as HTMLElement).click();
}
