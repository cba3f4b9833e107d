import { Profiler } from 'react';
import { beforeEach, describe, expect, it, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { registerScreens } from '#/core/navigation/screenNames';
import { ProductIds } from '#/core/productIds';
import { airPuvraScenarios } from '#/devices/effects/airPuvraScenarios';
import { effectActions } from '#/devices/effects/effectsSlice';
import { AirPuvraProvider } from '../airPuvraContext';
import { AirPuvraPowerPanel } from './PowerPanel';
import { PurifierScenes } from './testing/PurifierScenes';

vi.mock('#/core/navigation/navigation', { spy: true });

// The ids of two built-in scenarios of a purifier, "meeting" and "baby", and how long they run.
const MEETING_45_MINUTES = 202;
const BABY_60_MINUTES = 204;

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  vi.clearAllMocks();
  home = openTestControls();
  home.store.dispatch(effectActions.setEffects(airPuvraScenarios));
  const playingBaby = { status: 'on', mode: 'scenario', active_scene: `${BABY_60_MINUTES}` };
  home.addDevice('purifier', playingBaby, { productId: ProductIds.AIR_PUVRA });
});

/** Shown for the running scenario, "baby", whose 60 minutes have just started. */
const remainingTime = /^59:\d\d min\.$/;

describe('the list of a purifier’s scenarios', () => {
  // Rows can't be pressed in an app without the editor.
  beforeEach(() => registerScreens({ [ModalRoute.EDIT_AIR_PUVRA_SCENE]: true }));

  it.each([
    ['duration', { time: '45 min.', scenarioId: MEETING_45_MINUTES }],
    ['remaining time', { time: remainingTime, scenarioId: BABY_60_MINUTES }],
  ])('opens the editor for a scenario when its %s is pressed', async (_, { time, scenarioId }) => {
    home.show(<PurifierScenes localDeviceId="purifier" />);

    // `force` is needed because the text belongs to a larger button, the row.
    await userEvent.click(page.getByText(time), { force: true });

    expect(navigate).toHaveBeenCalledExactlyOnceWith(ModalRoute.EDIT_AIR_PUVRA_SCENE, { scenarioId });
  });
});

test('each second of a scenario re-renders only its row and the power panel, which show the remaining time', async () => {
  const onPanelRender = vi.fn();
  const renderedRows: string[] = [];
  home.show(
    <>
      <Profiler id="power panel" onRender={onPanelRender}>
        <AirPuvraProvider entity={home.store.getState().devices.purifier!}>
          <AirPuvraPowerPanel />
        </AirPuvraProvider>
      </Profiler>
      <PurifierScenes localDeviceId="purifier" onRowRender={(scenario) => renderedRows.push(scenario)} />
    </>,
  );
  await expect.element(page.getByText(remainingTime)).toBeVisible();
  // Forget the first render of everything.
  onPanelRender.mockClear();
  renderedRows.length = 0;

  // The remaining time has to change twice in both parts.
  await expect.poll(() => renderedRows.length).toBeGreaterThanOrEqual(2);
  await expect.poll(() => onPanelRender.mock.calls.length).toBeGreaterThanOrEqual(2);

  // The rows of the other scenarios haven't been rendered again.
  expect(new Set(renderedRows)).toEqual(new Set(['baby']));
});
