import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { cloudService } from '#/communication/cloud/api/cloudService';
import type { DeviceState } from '#/communication/messages/deviceState';
import { openTestControls, type TestControls } from '#/control/testing/openTestControls';
import { getOpenScreen, showScreens } from '#/control/testing/showScreens';
import { navigationRef } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { ProductIds } from '#/core/productIds';
import { changeAndDraw } from '#/core/store/testing/changeAndDraw';
import { airPuvraScenarios } from '#/devices/effects/airPuvraScenarios';
import { effectActions, getEffectById } from '#/devices/effects/effectsSlice';
import { ListItem } from '#/ui/ListItem';
import { button } from '#/ui/testing/button';
import { AirPuvraAllControlWidget } from './AirPuvraAllControlWidget';

vi.mock('#/ui/ListItem', { spy: true }); // The last test checks when rows are rendered.

// Air purifiers play scenarios, such as "Baby", which takes an hour. The end of a scenario is stored in seconds, so that all
// screens and phones count down to it.
const NOW = 1_800_000_000;
const IN_TEN_MINUTES = NOW + 600;
const IN_AN_HOUR = NOW + 3600;
const IN_TWO_HOURS = NOW + 7200;

const BABY = 204;
const playingBaby = { status: 'on', mode: 'scenario', active_scene: String(BABY) };
const idle = { status: 'on', mode: 'general', active_scene: '' };

/** The screen on which users edit a scenario. */
const EDITOR = ModalRoute.EDIT_AIR_PUVRA_SCENE;

const PURIFIER = { productId: ProductIds.AIR_PUVRA };

let home: TestControls;
beforeEach(() => {
  vi.setSystemTime(NOW * 1000); // Only the date stands still. Timers go on.
  home = openTestControls();
  home.store.dispatch(effectActions.setEffects(airPuvraScenarios));
});
afterEach(() => void vi.useRealTimers());

const getBaby = () => getEffectById(BABY)(home.store.getState())!;
const getEndOfBaby = () => getBaby().running_until;
const storeEndOfBaby = (running_until: number) =>
  home.store.dispatch(effectActions.updateEffect({ id: BABY, running_until }));

/** Opens the screen of a purifier. Its first tab has the countdown of the scenario that is playing. */
async function openPurifier(state: DeviceState): Promise<void> {
  const purifier = home.addDevice('purifier', state, PURIFIER);
  await showScreens(home, {
    Purifier: <AirPuvraAllControlWidget entity={purifier} />,
    [EDITOR]: null,
  });
}

/** Opens the tab that lists all scenarios, each with a button. */
const openScenarios = () => page.getByRole('tab', { name: 'Scenes' }).click();

describe('the countdown of a scenario', () => {
  it.each([
    ['no end', { oldEnd: 0 }],
    ['only the end of an earlier run', { oldEnd: NOW - 60 }],
  ])('starts with the full duration if %s is stored, and stores the new end', async (_, { oldEnd }) => {
    storeEndOfBaby(oldEnd);

    await openPurifier(playingBaby);

    await expect.element(page.getByText('60:00 min.')).toBeVisible();
    await expect.poll(getEndOfBaby).toBe(IN_AN_HOUR);
  });

  it('keeps the stored end, even if the scenario has become shorter since its start', async () => {
    storeEndOfBaby(IN_TWO_HOURS); // when it started, it took longer than an hour

    await openPurifier(playingBaby);

    await expect.element(page.getByText('120:00 min.')).toBeVisible();
    expect(getEndOfBaby()).toBe(IN_TWO_HOURS);
  });

  it('keeps the stored end if the purifier reports its scenario late', async () => {
    storeEndOfBaby(IN_TEN_MINUTES);
    await openPurifier(idle);
    await openScenarios();
    await expect.element(button('play Baby')).toBeVisible();

    home.report('purifier', playingBaby);

    await expect.element(page.getByText('10:00 min.')).toBeVisible();
    expect(getEndOfBaby()).toBe(IN_TEN_MINUTES);
  });
});

describe('the stored end of a scenario', () => {
  it('is removed when the scenario is stopped early, so that the next run has its full duration', async () => {
    storeEndOfBaby(IN_TEN_MINUTES);
    await openPurifier(playingBaby);
    await openScenarios();
    await expect.element(button('stop Baby')).toBeVisible();
    expect(getEndOfBaby()).toBe(IN_TEN_MINUTES);

    await changeAndDraw(() => home.report('purifier', { active_scene: '' }));
    expect(getEndOfBaby()).toBe(0);
    await expect.element(button('play Baby')).toBeVisible();

    home.report('purifier', playingBaby);
    await expect.element(page.getByText('60:00 min.')).toBeVisible();
  });

  it('is kept while another purifier still plays the scenario', async () => {
    home.addDevice('other purifier', playingBaby, PURIFIER);
    storeEndOfBaby(IN_TEN_MINUTES);
    await openPurifier(playingBaby);
    await openScenarios();
    await expect.element(button('stop Baby')).toBeVisible();

    // If the app removed the end by mistake, the end would be gone when `changeAndDraw` returns.
    await changeAndDraw(() => home.report('purifier', idle));

    await expect.element(button('play Baby')).toBeVisible();
    expect(getEndOfBaby()).toBe(IN_TEN_MINUTES);
  });

  it('is replaced when the user starts the scenario, even if it is still running on another purifier', async () => {
    home.addDevice('other purifier', playingBaby, PURIFIER);
    storeEndOfBaby(IN_TEN_MINUTES);
    await openPurifier(idle);
    await openScenarios();

    await button('play Baby').click();

    await expect.poll(getEndOfBaby).toBe(IN_AN_HOUR);
  });

  it('isn’t replaced if another phone has stored it since the user started the scenario', async () => {
    await openPurifier(idle);
    await openScenarios();
    home.onNextMessage(() => storeEndOfBaby(IN_TWO_HOURS)); // The other phone is faster than the purifier.

    await button('play Baby').click();
    await expect.poll(() => home.requestState).toHaveBeenCalled(); // the app's last step when it starts a scenario
    home.report('purifier', playingBaby);

    await expect.element(button('stop Baby')).toBeVisible();
    expect(getEndOfBaby()).toBe(IN_TWO_HOURS);
  });
});

it('a scenario keeps the end and the icon that another phone has stored in the cloud', async () => {
  const changedBaby = { ...getBaby(), running_until: IN_TEN_MINUTES, icon: 'scene_smell' };
  const otherScenarios = airPuvraScenarios.filter(({ id }) => id !== BABY);
  vi.spyOn(cloudService, 'getEffects').mockResolvedValue([...otherScenarios, changedBaby]);

  await openPurifier(playingBaby);
  await expect.element(page.getByText('10:00 min.')).toBeVisible();
  expect(getBaby()).toEqual(changedBaby);

  home.report('purifier', idle);
  await expect.poll(getBaby).toEqual({ ...changedBaby, running_until: 0 });
});

describe('the list of scenarios, while a purifier plays "Baby" for another ten minutes,', () => {
  const MEETING = 202;

  beforeEach(async () => {
    storeEndOfBaby(IN_TEN_MINUTES);
    await openPurifier(playingBaby);
    await openScenarios();
  });

  it.each([
    ['the duration of "Meeting"', { text: '45 min.', scenarioId: MEETING }],
    ['the remaining time of "Baby"', { text: '10:00 min.', scenarioId: BABY }],
  ])('opens the editor of a scenario after a click on %s', async (_, { text, scenarioId }) => {
    await page.getByText(text).click({ force: true }); // `force` is needed because the row receives the click

    await expect.poll(getOpenScreen).toBe(EDITOR);
    expect(navigationRef.getCurrentRoute()?.params).toEqual({ scenarioId });
  });

  // If all rows were rendered every second, phones would be slow.
  it('counts down without rendering its rows again', async () => {
    await expect.element(page.getByText('10:00 min.')).toBeVisible();
    expect(ListItem).toHaveBeenCalled();
    vi.mocked(ListItem).mockClear();

    vi.setSystemTime((NOW + 61) * 1000);
    await expect.element(page.getByText('08:59 min.')).toBeVisible();

    const renderedRows = vi.mocked(ListItem).mock.calls.map(([{ label }]) => label);
    expect(renderedRows).toEqual([]);
  });
});
