import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import type { DeviceClient } from '#/communication/clients/deviceClient';
import { cloudService } from '#/communication/cloud/api/cloudService';
import { useConnectionStore } from '#/communication/connections/connectionStore';
import { openTestControls } from '#/control/testing/openTestControls';
import { ProductIds } from '#/core/productIds';
import { airPuvraScenarios, getCurrentTimestamp } from '#/devices/effects/airPuvraScenarios';
import type { Effect } from '#/devices/effects/effect';
import { effectActions, getEffectById } from '#/devices/effects/effectsSlice';
import { AirPuvraProvider } from '../airPuvraContext';
import { AirPuvraPowerPanel } from './PowerPanel';
import { PurifierScenes } from './testing/PurifierScenes';

/** The id of the built-in scenario "Baby", which takes an hour. */
const BABY = 204;
const playingBaby = { status: 'on', mode: 'scenario', active_scene: `${BABY}` };
const idle = { status: 'on', mode: 'general', active_scene: '' };

// The end of a scenario is stored in seconds.
const MINUTE = 60;
const HOUR = 60 * MINUTE;

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
  home.store.dispatch(effectActions.setEffects(airPuvraScenarios));
  home.addDevice('purifier', playingBaby, { productId: ProductIds.AIR_PUVRA });
});

// The end of a running scenario is stored with the scenario, so that all screens and phones count down to it. "Baby"
// takes an hour, so its countdown starts at 59 minutes and some seconds.

describe('the countdown of a scenario', () => {
  it.each([
    ['no end', 0],
    ['only the end of an earlier run', getCurrentTimestamp() - MINUTE],
  ])('starts with the full duration if %s is stored, and stores the new end', async (_, oldEnd) => {
    storeEnd(oldEnd);
    const start = getCurrentTimestamp();

    showPanel();

    await expect.element(minutesLeft('59')).toBeVisible();
    await expect.poll(storedEnd).toBeGreaterThanOrEqual(start + HOUR);
    expect(storedEnd()).toBeLessThanOrEqual(getCurrentTimestamp() + HOUR);
  });

  it('keeps the stored end, even if the scenario has become shorter since its start', async () => {
    const end = storeEnd(getCurrentTimestamp() + 2 * HOUR); // when it started, it took longer than an hour

    showPanel();

    await expect.element(minutesLeft('119')).toBeVisible();
    expect(storedEnd()).toBe(end);
  });

  it('keeps the stored end if the purifier reports its scenario late', async () => {
    const end = storeEnd(getCurrentTimestamp() + 10 * MINUTE);
    home.report('purifier', idle);
    showScenes();
    await expect.element(button('play Baby')).toBeVisible();

    home.report('purifier', playingBaby);

    await expect.element(minutesLeft('09')).toBeVisible();
    expect(storedEnd()).toBe(end);
  });

  it('uses the end that another phone has stored in the cloud', async () => {
    const end = getCurrentTimestamp() + 10 * MINUTE;
    changeInCloud({ running_until: end });

    showPanel();

    await expect.element(minutesLeft('09')).toBeVisible();
    expect(storedEnd()).toBe(end);
  });

  it('starts with the full duration again if the last run was stopped early', async () => {
    storeEnd(getCurrentTimestamp() + 10 * MINUTE);
    showPanel();
    await expect.element(minutesLeft('09')).toBeVisible();

    home.report('purifier', idle);
    await expect.poll(storedEnd).toBe(0);
    home.report('purifier', playingBaby);

    await expect.element(minutesLeft('59')).toBeVisible();
  });
});

describe('the stored end of a scenario', () => {
  it('is removed only when the purifier reports that the scenario is over', async () => {
    storeEnd(getCurrentTimestamp() - MINUTE);
    showScenes();
    await expect.element(button('stop Baby')).toBeVisible();

    home.report('purifier', { active_scene: '' });

    await expect.element(button('play Baby')).toBeVisible();
    await expect.poll(storedEnd).toBe(0);
  });

  it('is removed without undoing other changes from the cloud', async () => {
    changeInCloud({ running_until: getCurrentTimestamp() + 10 * MINUTE, icon: 'scene_smell' });
    showPanel();
    await expect.element(minutesLeft('09')).toBeVisible();

    home.report('purifier', idle);

    await expect.poll(storedScenario).toMatchObject({ running_until: 0, icon: 'scene_smell' });
  });

  it('is kept while another purifier still plays the scenario', async () => {
    home.addDevice('other purifier', playingBaby, { productId: ProductIds.AIR_PUVRA });
    const end = storeEnd(getCurrentTimestamp() + 10 * MINUTE);
    showScenes();
    await expect.element(button('stop Baby')).toBeVisible();

    home.report('purifier', idle);

    await expect.element(button('play Baby')).toBeVisible();
    expect(storedEnd()).toBe(end);
  });

  it('is replaced when the scenario is started on a second purifier', async () => {
    home.addDevice('other purifier', playingBaby, { productId: ProductIds.AIR_PUVRA });
    const start = getCurrentTimestamp();
    storeEnd(start + 10 * MINUTE);
    home.report('purifier', idle);
    showScenes();

    await button('play Baby').click();

    await expect.poll(storedEnd).toBeGreaterThanOrEqual(start + HOUR);
  });

  it('isn’t replaced by the phone that started the scenario if another phone was faster', async () => {
    home.report('purifier', idle);
    const purifier = delayConfirmation();
    showScenes();
    await button('play Baby').click();
    await purifier.expectCommand();

    // Another phone has noticed the start, and has stored the end before the purifier confirms the command.
    const end = storeEnd(getCurrentTimestamp() + HOUR + MINUTE);
    purifier.confirm();

    await purifier.expectStateRequest(); // the last step after a confirmation
    expect(storedEnd()).toBe(end);
  });
});

const button = (name: string) => page.getByRole('button', { name });

/** Finds a countdown with this number of full minutes. */
const minutesLeft = (minutes: string) => page.getByText(new RegExp(`^${minutes}:\\d\\d min\\.`));

const showScenes = () => home.show(<PurifierScenes localDeviceId="purifier" />);
const showPanel = () =>
  home.show(
    <AirPuvraProvider entity={home.store.getState().devices.purifier!}>
      <AirPuvraPowerPanel />
    </AirPuvraProvider>,
  );

const storedScenario = () => getEffectById(BABY)(home.store.getState());
const storedEnd = () => storedScenario()?.running_until;
function storeEnd(running_until: number): number {
  home.store.dispatch(effectActions.updateEffect({ id: BABY, running_until }));
  return running_until;
}

/** Changes the scenario in the cloud, as another phone would. */
function changeInCloud(change: Partial<Effect>) {
  const scenarios = airPuvraScenarios.map((each) => (each.id === BABY ? { ...each, ...change } : each));
  vi.mocked(cloudService.getEffects).mockResolvedValue(scenarios);
}

/** Lets the purifier confirm commands only when the test calls `confirm`. */
function delayConfirmation() {
  const { client } = useConnectionStore.getState().getConnection('purifier')!;
  const onSuccess = vi.fn<DeviceClient['onSuccess']>();
  const request = vi.fn(async () => {});
  home.connect('purifier', { client: { ...client!, onSuccess, request } });
  return {
    expectCommand: () => expect.poll(() => onSuccess.mock.calls.length).toBe(1),
    confirm: () => onSuccess.mock.lastCall![0](),
    expectStateRequest: () => expect.poll(() => request.mock.calls.length).toBeGreaterThan(0),
  };
}
