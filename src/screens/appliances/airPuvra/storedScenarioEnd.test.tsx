import { beforeEach, describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { getCurrentTimestamp } from '#/devices/effects/airPuvraScenarios';
import { idle, openPurifiers, playingBaby } from './testing/openPurifiers';

// The scenario "Baby" takes an hour. Its end is stored in seconds, so that all screens and phones count down to it.
const MINUTE = 60;
const HOUR = 60 * MINUTE;

const button = (name: string) => page.getByRole('button', { name });

let home: ReturnType<typeof openPurifiers>;
beforeEach(() => {
  home = openPurifiers();
});

describe('the stored end of a scenario', () => {
  it('is removed when the purifier reports that the scenario is over, and not earlier', async () => {
    home.addPurifier('purifier', playingBaby);
    const end = home.storeEndOfBaby(getCurrentTimestamp() + 10 * MINUTE);
    home.showScenes('purifier');
    await expect.element(button('stop Baby')).toBeVisible();
    expect(home.getEndOfBaby()).toBe(end);

    home.report('purifier', { active_scene: '' });

    await expect.element(button('play Baby')).toBeVisible();
    await expect.poll(home.getEndOfBaby).toBe(0);
  });

  it('is removed without undoing other changes from the cloud', async () => {
    home.addPurifier('purifier', playingBaby);
    const end = getCurrentTimestamp() + 10 * MINUTE;
    home.otherPhoneChangesBaby({ running_until: end, icon: 'scene_smell' });
    home.showPanel('purifier');
    await expect.element(page.getByText(/^09:\d\d min\./)).toBeVisible(); // the countdown to this end

    home.report('purifier', idle);

    await expect.poll(home.getBaby).toMatchObject({ running_until: 0, icon: 'scene_smell' });
  });

  it('is kept while another purifier still plays the scenario', async () => {
    home.addPurifier('kitchen', playingBaby);
    home.addPurifier('bedroom', playingBaby);
    const end = home.storeEndOfBaby(getCurrentTimestamp() + 10 * MINUTE);
    home.showScenes('kitchen');
    await expect.element(button('stop Baby')).toBeVisible();

    home.report('kitchen', idle);

    await expect.element(button('play Baby')).toBeVisible();
    expect(home.getEndOfBaby()).toBe(end);
  });
});

describe('when the user starts a scenario, its stored end', () => {
  it('is replaced, even if the scenario is still running on another purifier', async () => {
    home.addPurifier('kitchen', playingBaby);
    home.addPurifier('bedroom', idle);
    const start = getCurrentTimestamp();
    home.storeEndOfBaby(start + 10 * MINUTE);
    home.showScenes('bedroom');

    await button('play Baby').click();

    await expect.poll(home.getEndOfBaby).toBeGreaterThanOrEqual(start + HOUR);
  });

  it('isn’t replaced if another phone has stored it since the start', async () => {
    home.addPurifier('purifier', idle);
    const purifier = home.delayConfirmation('purifier');
    home.showScenes('purifier');
    await button('play Baby').click();
    await purifier.receivesStart();

    const endFromOtherPhone = home.storeEndOfBaby(getCurrentTimestamp() + HOUR + MINUTE); // differs from this phone's
    await purifier.confirmsStart();

    expect(home.getEndOfBaby()).toBe(endFromOtherPhone);
  });
});
