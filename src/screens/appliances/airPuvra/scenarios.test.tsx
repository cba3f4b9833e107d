import { useSelector } from 'react-redux';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import type { DeviceClient } from '#/communication/clients/deviceClient';
import { cloudService } from '#/communication/cloud/api/cloudService';
import { useConnectionStore } from '#/communication/connections/connectionStore';
import type { DeviceState } from '#/communication/messages/deviceState';
import { openTestControls } from '#/control/testing/openTestControls';
import { EmptyScreen, getOpenScreen, getOpenScreenParams, showScreens } from '#/control/testing/showScreens';
import { ModalRoute } from '#/core/navigation/routes';
import { registerScreens } from '#/core/navigation/screenNames';
import { ProductIds } from '#/core/productIds';
import { untilIdle } from '#/core/testing/untilIdle';
import { getDeviceById } from '#/devices/devicesSlice';
import { airPuvraScenarios, getCurrentTimestamp } from '#/devices/effects/airPuvraScenarios';
import type { Effect } from '#/devices/effects/effect';
import { effectActions, getEffectById } from '#/devices/effects/effectsSlice';
import { ListItem } from '#/ui/ListItem';
import { AirPuvraAllControlWidget } from './AirPuvraAllControlWidget';

vi.mock('#/ui/ListItem', { spy: true }); // records when the rows for scenarios are rendered

// Air purifiers play scenarios, such as "Baby", which takes an hour. The end of a scenario is stored in seconds, so that all
// screens and phones count down to it.
const BABY = 204;
const MINUTE = 60;
const HOUR = 60 * MINUTE;

// What purifiers report.
const playingBaby = { status: 'on', mode: 'scenario', active_scene: '204' };
const idle = { status: 'on', mode: 'general', active_scene: '' };

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
  home.store.dispatch(effectActions.setEffects(airPuvraScenarios));
});

const addPurifier = (name: string, state: DeviceState) =>
  home.addDevice(name, state, { productId: ProductIds.AIR_PUVRA });
const getBaby = () => getEffectById(BABY)(home.store.getState())!;
const getEndOfBaby = () => getBaby().running_until;
const storeEndOfBaby = (running_until: number) =>
  home.store.dispatch(effectActions.updateEffect({ id: BABY, running_until }));

const button = (name: string) => page.getByRole('button', { name });
/** Finds a countdown with this number of full minutes, such as "09:59 min." */
const countdown = (minutes: string) => page.getByText(new RegExp(`^${minutes}:\\d\\d min\\.`));

describe('the countdown of a scenario', () => {
  it.each([
    ['no end', { oldEnd: 0 }],
    ['only the end of an earlier run', { oldEnd: getCurrentTimestamp() - MINUTE }],
  ])('starts with the full duration if %s is stored, and stores the new end', async (_, { oldEnd }) => {
    addPurifier('purifier', playingBaby);
    storeEndOfBaby(oldEnd);
    const start = getCurrentTimestamp();

    home.show(<PurifierScreen />);

    await expect.element(countdown('59')).toBeVisible();
    await expect.poll(getEndOfBaby).toBeGreaterThanOrEqual(start + HOUR);
    expect(getEndOfBaby()).toBeLessThanOrEqual(getCurrentTimestamp() + HOUR);
  });

  it('keeps the stored end, even if the scenario has become shorter since its start', async () => {
    addPurifier('purifier', playingBaby);
    const end = getCurrentTimestamp() + 2 * HOUR; // when it started, it took longer than an hour
    storeEndOfBaby(end);

    home.show(<PurifierScreen />);

    await expect.element(countdown('119')).toBeVisible();
    expect(getEndOfBaby()).toBe(end);
  });

  it('keeps the stored end if the purifier reports its scenario late', async () => {
    addPurifier('purifier', idle);
    const end = getCurrentTimestamp() + 10 * MINUTE;
    storeEndOfBaby(end);
    home.show(<PurifierScreen />);
    await openScenarios();
    await expect.element(button('play Baby')).toBeVisible();

    home.report('purifier', playingBaby);

    await expect.element(countdown('09')).toBeVisible();
    expect(getEndOfBaby()).toBe(end);
  });

  it('starts with the full duration again if the last run was stopped early', async () => {
    addPurifier('purifier', playingBaby);
    storeEndOfBaby(getCurrentTimestamp() + 10 * MINUTE);
    home.show(<PurifierScreen />);
    await expect.element(countdown('09')).toBeVisible();

    home.report('purifier', idle);
    await expect.poll(getEndOfBaby).toBe(0);
    home.report('purifier', playingBaby);

    await expect.element(countdown('59')).toBeVisible();
  });
});

describe('the stored end of a scenario', () => {
  it('is removed when the purifier reports that the scenario is over, and not earlier', async () => {
    addPurifier('purifier', playingBaby);
    const end = getCurrentTimestamp() + 10 * MINUTE;
    storeEndOfBaby(end);
    home.show(<PurifierScreen />);
    await openScenarios();
    await expect.element(button('stop Baby')).toBeVisible();
    expect(getEndOfBaby()).toBe(end);

    home.report('purifier', { active_scene: '' });

    await expect.element(button('play Baby')).toBeVisible();
    await expect.poll(getEndOfBaby).toBe(0);
  });

  it('is kept while another purifier still plays the scenario', async () => {
    addPurifier('kitchen', playingBaby);
    addPurifier('bedroom', playingBaby);
    const end = getCurrentTimestamp() + 10 * MINUTE;
    storeEndOfBaby(end);
    home.show(<PurifierScreen purifier="kitchen" />);
    await openScenarios();
    await expect.element(button('stop Baby')).toBeVisible();

    home.report('kitchen', idle);

    await expect.element(button('play Baby')).toBeVisible();
    await untilIdle(); // The app would remove the end only after it has changed the button.
    expect(getEndOfBaby()).toBe(end);
  });

  it('is replaced when the user starts the scenario, even if it is still running on another purifier', async () => {
    addPurifier('kitchen', playingBaby);
    addPurifier('bedroom', idle);
    const start = getCurrentTimestamp();
    storeEndOfBaby(start + 10 * MINUTE);
    home.show(<PurifierScreen purifier="bedroom" />);
    await openScenarios();

    await button('play Baby').click();

    await expect.poll(getEndOfBaby).toBeGreaterThanOrEqual(start + HOUR);
  });

  it('isn’t replaced if another phone has stored it since the user started the scenario', async () => {
    addPurifier('purifier', idle);
    const { client } = useConnectionStore.getState().getConnection('purifier')!;
    const onSuccess = vi.fn<DeviceClient['onSuccess']>(); // the purifier confirms the start later
    const request = vi.fn(async () => {});
    home.setConnection('purifier', { client: { ...client!, onSuccess, request } });
    home.show(<PurifierScreen />);
    await openScenarios();
    await button('play Baby').click();
    await expect.poll(() => onSuccess.mock.calls.length).toBe(1);

    const endFromOtherPhone = getCurrentTimestamp() + HOUR + MINUTE; // differs from this phone's
    storeEndOfBaby(endFromOtherPhone);
    const [confirmStart] = onSuccess.mock.lastCall!;
    confirmStart();
    await expect.poll(() => request.mock.calls.length).toBeGreaterThan(0); // the last thing that the app does then

    expect(getEndOfBaby()).toBe(endFromOtherPhone);
  });
});

describe('if another phone has changed the end and the icon of a scenario in the cloud, this phone', () => {
  let changedBaby: Effect;
  beforeEach(() => {
    addPurifier('purifier', playingBaby);
    const end = getCurrentTimestamp() + 10 * MINUTE;
    changedBaby = { ...getBaby(), running_until: end, icon: 'scene_smell' };
    const otherScenarios = airPuvraScenarios.filter(({ id }) => id !== BABY);
    vi.mocked(cloudService.getEffects).mockResolvedValue([...otherScenarios, changedBaby]);
    home.show(<PurifierScreen />);
  });

  it('counts down to the new end', async () => {
    await expect.element(countdown('09')).toBeVisible();
    expect(getBaby()).toEqual(changedBaby);
  });

  it('keeps the new icon when it removes the end', async () => {
    await expect.element(countdown('09')).toBeVisible();

    home.report('purifier', idle);

    await expect.poll(getBaby).toEqual({ ...changedBaby, running_until: 0 });
  });
});

describe('the list of scenarios', () => {
  // If all rows were rendered every second, phones would be slow.
  it('doesn’t render its rows every second', async () => {
    addPurifier('purifier', playingBaby);
    home.show(<PurifierScreen />);
    await openScenarios();
    const remainingTime = page.getByText(/^59:\d\d min\.$/);
    await expect.element(remainingTime).toBeVisible();
    await expect.poll(getEndOfBaby).toBeGreaterThan(0); // storing the end renders all rows once
    expect(ListItem).toHaveBeenCalled();
    vi.mocked(ListItem).mockClear();

    const shownTime = remainingTime.element().textContent;
    await expect.poll(() => remainingTime.element().textContent).not.toBe(shownTime);

    expect(ListItem).toHaveBeenCalledTimes(0);
  });

  it.each([
    ['the duration of "Meeting"', { text: '45 min.', scenarioId: 202 }],
    ['the remaining time of "Baby", which is playing,', { text: /^59:\d\d min\.$/, scenarioId: BABY }],
  ])('opens the editor of a scenario after a click on %s', async (_, { text, scenarioId }) => {
    const editor = ModalRoute.EDIT_AIR_PUVRA_SCENE;
    registerScreens({ [editor]: true });
    addPurifier('purifier', playingBaby);
    await showScreens(home, { Purifier: PurifierScreen, [editor]: EmptyScreen });
    await openScenarios();

    await page.getByText(text).click({ force: true }); // `force` is needed because the row receives the click

    await expect.poll(getOpenScreen).toBe(editor);
    expect(getOpenScreenParams()).toEqual({ scenarioId });
  });
});

/** The screen of a purifier. Its first tab shows the scenario that is playing. */
const PurifierScreen = ({ purifier = 'purifier' }) => (
  <AirPuvraAllControlWidget entity={useSelector(getDeviceById(purifier))!} />
);

/** Opens the tab that lists all scenarios. */
const openScenarios = () => page.getByRole('tab', { name: 'Scenes' }).click();
