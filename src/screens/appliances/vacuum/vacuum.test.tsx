import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { expectRequests, takeRequests } from '../../testing/requests';
import { openVacuums } from './testing/openVacuums';

// The screen of a vacuum or of a group of vacuums.

const button = (name: string) => page.getByRole('button', { name });

// The numbers that vacuums use for their modes.
const SURFACE_ECO = 2;
const SMART_PUVR = 3;
const EDGES = 4;
const SPOT = 6;

const CHARGING = 11; // a status

test('the dock button looks disabled while the vacuum is charging', async () => {
  const home = openVacuums('vacuum');
  home.report('vacuum', { workingstatus: CHARGING });
  home.showVacuum('vacuum');

  await expect.element(button('DOCK')).toBeDisabled();
  expect(opacityOf('DOCK')).toBeLessThan(opacityOf('FIND'));
});

describe('if the user quickly tries several modes,', () => {
  let home: ReturnType<typeof openVacuums>;
  beforeEach(async () => {
    home = openVacuums('vacuum');
    home.showVacuum('vacuum');
    await openModes();
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] }); // the browser needs the other timers
  });
  afterEach(() => void vi.useRealTimers());

  test('the first is sent at once', () => {
    pressWithoutDelay('Spot');

    expect(takeRequests(home)).toEqual([{ to: 'vacuum', workingmode: SPOT }]);
  });

  test('only the last of the others is sent, a second after its press', () => {
    pressWithoutDelay('Spot');
    takeRequests(home);

    pressWithoutDelay('Corners & Edges');
    vi.advanceTimersByTime(400);
    pressWithoutDelay('Surface Eco');

    vi.advanceTimersByTime(999);
    expect(takeRequests(home)).toEqual([]);
    vi.advanceTimersByTime(1);
    expect(takeRequests(home)).toEqual([{ to: 'vacuum', workingmode: SURFACE_ECO }]);
  });
});

test('the mode button names the current mode', async () => {
  const home = openVacuums('vacuum');
  home.report('vacuum', { workingmode: SMART_PUVR });
  home.showVacuum('vacuum');
  await expect.element(button('PUVRA MODE: Smart Puvr')).toBeVisible();

  home.report('vacuum', { workingmode: SPOT });

  await expect.element(button('PUVRA MODE: Spot')).toBeVisible();
});

test('a closed fault stays hidden until a different fault is reported', async () => {
  const home = openVacuums('vacuum');
  home.report('vacuum', { errors: ['FAULT_CLIFF'] });
  home.showVacuum('vacuum');
  await expect.element(page.getByText('Sensor dirty')).toBeVisible(); // the text for this fault

  await button('Close').click();
  await expect.element(page.getByText('Sensor dirty')).not.toBeInTheDocument();

  home.report('vacuum', { errors: ['FAULT_CLIFF'], workingstatus: CHARGING });
  await expect.element(button('DOCK')).toBeDisabled(); // the screen shows the new report
  await expect.element(page.getByText('Sensor dirty')).not.toBeInTheDocument();

  home.report('vacuum', { errors: ['FAULT_LOWPOWER'] });
  await expect.element(page.getByText('Low battery')).toBeVisible();
});

test('a group sends a new mode to all members within reach, even if their current modes differ', async () => {
  const home = openVacuums('hall', 'kitchen', 'garage');
  home.report('kitchen', { workingmode: SPOT });
  home.connect('garage', { status: 'offline' });
  home.showGroup('hall', 'kitchen', 'garage');

  await button('PUVRA MODE').click();
  await button('Corners & Edges').click();

  await expectRequests(home, [
    { to: 'hall', workingmode: EDGES },
    { to: 'kitchen', workingmode: EDGES },
  ]);
});

async function openModes() {
  await button('PUVRA MODE').click();
  await expect.element(button('Spot')).toBeVisible();
  await vi.waitFor(() => expect(button('Corners & Edges').element().checkVisibility()).toBe(true));
}

/** Presses a button without the delays of a real click, which needs a running clock. */
function pressWithoutDelay(name: string) {
  (button(name).element() as HTMLElement).click();
}

/** Returns the opacity of the most transparent part of a button. */
function opacityOf(name: string): number {
  const parts = [...button(name).element().querySelectorAll('*')];
  return Math.min(...parts.map((part) => Number(getComputedStyle(part).opacity)));
}
