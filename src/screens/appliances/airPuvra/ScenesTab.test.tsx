import { beforeEach, describe, expect, it, vi } from 'vitest';
import { type Locator, page, userEvent } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { registerScreens } from '#/core/navigation/screenNames';
import { ProductIds } from '#/core/productIds';
import { airPuvraScenarios } from '#/devices/effects/airPuvraScenarios';
import { effectActions } from '#/devices/effects/effectsSlice';
import { PanelAndScenes } from './testing/PanelAndScenes';
import { PurifierScenes } from './testing/PurifierScenes';

vi.mock('#/core/navigation/navigation', { spy: true });

// The ids of two built-in scenarios of a purifier.
const MEETING = 202;
const BABY = 204;

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  vi.clearAllMocks();
  home = openTestControls();
  home.store.dispatch(effectActions.setEffects(airPuvraScenarios));
  const playingBaby = { status: 'on', mode: 'scenario', active_scene: `${BABY}` };
  home.addDevice('purifier', playingBaby, { productId: ProductIds.AIR_PUVRA });
});

/** "Baby" has just started, and runs for 60 minutes. */
const remainingTime = page.getByText(/^59:\d\d min\.$/);

describe('the editor of a scenario opens', () => {
  beforeEach(() => {
    registerScreens({ [ModalRoute.EDIT_AIR_PUVRA_SCENE]: true });
    home.show(<PurifierScenes localDeviceId="purifier" />);
  });

  it('after a press on its duration', async () => {
    const durationOfMeeting = page.getByText('45 min.');

    await press(durationOfMeeting);

    expectOpenEditor(MEETING);
  });

  it('after a press on its remaining time', async () => {
    await press(remainingTime);

    expectOpenEditor(BABY);
  });

  /** Presses a text in a row. `force` is needed because the row, a larger button, receives the press. */
  const press = (text: Locator) => userEvent.click(text, { force: true });

  const expectOpenEditor = (scenarioId: number) =>
    expect(navigate).toHaveBeenCalledExactlyOnceWith(ModalRoute.EDIT_AIR_PUVRA_SCENE, { scenarioId });
});

it('the countdown of "Baby" renders only its row and the power panel again', async () => {
  const renderedParts: string[] = [];
  home.show(<PanelAndScenes localDeviceId="purifier" onRender={(part) => renderedParts.push(part)} />);
  await expect.element(remainingTime).toBeVisible();
  const rows = ['good_morning', 'smoking', 'meeting', 'home_way', 'baby', 'deodorizing'];
  expect(new Set(renderedParts)).toEqual(new Set(['power panel', ...rows]));

  renderedParts.length = 0;
  await expect.poll(() => renderedParts.length).toBeGreaterThanOrEqual(4); // after some seconds
  expect(new Set(renderedParts)).toEqual(new Set(['power panel', 'baby']));
});
