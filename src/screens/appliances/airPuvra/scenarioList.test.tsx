import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { EmptyScreen, getOpenScreen, getOpenScreenParams, showScreens } from '#/control/testing/showScreens';
import { ModalRoute } from '#/core/navigation/routes';
import { registerScreens } from '#/core/navigation/screenNames';
import { airPuvraScenarios } from '#/devices/effects/airPuvraScenarios';
import { effectActions } from '#/devices/effects/effectsSlice';
import { createAirPurifier } from '#/devices/testing/deviceRecords';
import { ListItem } from '#/ui/ListItem';
import { AirPuvraAllControlWidget } from './AirPuvraAllControlWidget';

vi.mock('#/ui/ListItem', { spy: true }); // records when a row is rendered

const purifier = createAirPurifier('purifier');
const PurifierScreen = () => <AirPuvraAllControlWidget entity={purifier} />;

describe('the list of scenarios, while a purifier plays "Baby" for another ten minutes,', () => {
  const BABY = 204;
  const MEETING = 202;
  const EDITOR = ModalRoute.EDIT_AIR_PUVRA_SCENE;
  const NOW = 1_800_000_000; // in seconds, like the stored end of a scenario

  beforeEach(async () => {
    vi.setSystemTime(NOW * 1000);
    const home = openTestControls();
    home.store.dispatch(effectActions.setEffects(airPuvraScenarios));
    home.store.dispatch(effectActions.updateEffect({ id: BABY, running_until: NOW + 600 }));
    home.addDevice('purifier', { status: 'on', mode: 'scenario', active_scene: '204' }, purifier);
    registerScreens({ [EDITOR]: true });
    await showScreens(home, { Purifier: PurifierScreen, [EDITOR]: EmptyScreen });
    await page.getByRole('tab', { name: 'Scenes' }).click();
  });
  afterEach(() => void vi.useRealTimers());

  it.each([
    ['the duration of "Meeting"', { text: '45 min.', scenarioId: MEETING }],
    ['the remaining time of "Baby"', { text: '10:00 min.', scenarioId: BABY }],
  ])('opens the editor of a scenario after a click on %s', async (_, { text, scenarioId }) => {
    await page.getByText(text).click({ force: true }); // `force` is needed because the row receives the click

    await expect.poll(getOpenScreen).toBe(EDITOR);
    expect(getOpenScreenParams()).toEqual({ scenarioId });
  });

  // If all rows were rendered every second, phones would be slow.
  it('counts down without rendering its rows again', async () => {
    await expect.element(page.getByText('10:00 min.')).toBeVisible();
    expect(ListItem).toHaveBeenCalled();
    vi.mocked(ListItem).mockClear();

    vi.setSystemTime((NOW + 1) * 1000);
    await expect.element(page.getByText('09:59 min.')).toBeVisible();

    expect(ListItem).not.toHaveBeenCalled();
  });
});
