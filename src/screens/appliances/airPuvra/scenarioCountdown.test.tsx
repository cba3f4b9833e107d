import { beforeEach, describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { getCurrentTimestamp } from '#/devices/effects/airPuvraScenarios';
import { idle, openPurifiers, playingBaby } from './testing/openPurifiers';

// The scenario "Baby" takes an hour. Its end is stored in seconds, so that all screens and phones count down to it.
const MINUTE = 60;
const HOUR = 60 * MINUTE;

let home: ReturnType<typeof openPurifiers>;
beforeEach(() => {
  home = openPurifiers();
});

describe('the countdown of a scenario', () => {
  it.each([
    ['no end', 0],
    ['only the end of an earlier run', getCurrentTimestamp() - MINUTE],
  ])('starts with the full duration if %s is stored, and stores the new end', async (_, oldEnd) => {
    home.addPurifier('purifier', playingBaby);
    home.storeEndOfBaby(oldEnd);
    const start = getCurrentTimestamp();

    home.showPanel('purifier');

    await expect.element(countdown('59')).toBeVisible();
    await expect.poll(home.getEndOfBaby).toBeGreaterThanOrEqual(start + HOUR);
    expect(home.getEndOfBaby()).toBeLessThanOrEqual(getCurrentTimestamp() + HOUR);
  });

  it('keeps the stored end, even if the scenario has become shorter since its start', async () => {
    home.addPurifier('purifier', playingBaby);
    const end = home.storeEndOfBaby(getCurrentTimestamp() + 2 * HOUR); // when it started, it took longer than an hour

    home.showPanel('purifier');

    await expect.element(countdown('119')).toBeVisible();
    expect(home.getEndOfBaby()).toBe(end);
  });

  it('keeps the stored end if the purifier reports its scenario late', async () => {
    home.addPurifier('purifier', idle);
    const end = home.storeEndOfBaby(getCurrentTimestamp() + 10 * MINUTE);
    home.showScenes('purifier');
    await expect.element(page.getByRole('button', { name: 'play Baby' })).toBeVisible();

    home.report('purifier', playingBaby);

    await expect.element(countdown('09')).toBeVisible();
    expect(home.getEndOfBaby()).toBe(end);
  });

  it('uses the end that another phone has stored in the cloud', async () => {
    home.addPurifier('purifier', playingBaby);
    const end = getCurrentTimestamp() + 10 * MINUTE;
    home.otherPhoneChangesBaby({ running_until: end });

    home.showPanel('purifier');

    await expect.element(countdown('09')).toBeVisible();
    expect(home.getEndOfBaby()).toBe(end);
  });

  it('starts with the full duration again if the last run was stopped early', async () => {
    home.addPurifier('purifier', playingBaby);
    home.storeEndOfBaby(getCurrentTimestamp() + 10 * MINUTE);
    home.showPanel('purifier');
    await expect.element(countdown('09')).toBeVisible();

    home.report('purifier', idle);
    await expect.poll(home.getEndOfBaby).toBe(0);
    home.report('purifier', playingBaby);

    await expect.element(countdown('59')).toBeVisible();
  });
});

/** Finds a countdown with this number of full minutes, such as "09:59 min." */
const countdown = (minutes: string) => page.getByText(new RegExp(`^${minutes}:\\d\\d min\\.`));
