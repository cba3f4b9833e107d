import { Profiler } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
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

/** A built-in scenario of 45 minutes. */
const MEETING = 202;
/** A built-in scenario of an hour with the label "baby". The purifier plays it in all tests. */
const BABY = 204;

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  vi.clearAllMocks();
  home = openTestControls();
  home.store.dispatch(effectActions.setEffects(airPuvraScenarios));
  const playingBaby = { status: 'on', mode: 'scenario', active_scene: `${BABY}` };
  home.addDevice('purifier', playingBaby, { productId: ProductIds.AIR_PUVRA });
});

test.each([
  ['the duration of a scenario', { time: '45 min.', scenarioId: MEETING }],
  ['the countdown of the running scenario', { time: /^59:\d\d min\.$/, scenarioId: BABY }],
])('a press on %s opens the editor', async (_, { time, scenarioId }) => {
  registerScreens({ [ModalRoute.EDIT_AIR_PUVRA_SCENE]: true });
  home.show(<PurifierScenes localDeviceId="purifier" />);

  // `force` is needed because the text belongs to a larger button, the row.
  await userEvent.click(page.getByText(time), { force: true });

  expect(navigate).toHaveBeenCalledExactlyOnceWith(ModalRoute.EDIT_AIR_PUVRA_SCENE, { scenarioId });
});

test('each second of a countdown re-renders only the row and the panel that show it', async () => {
  const ROW = 'baby'; // rows report the label of their scenario
  const PANEL = 'panel';
  /** The names of all parts of the screen that have rendered, in order. */
  const renders: string[] = [];
  const rendersOf = (name: string) => renders.filter((rendered) => rendered === name).length;
  home.show(
    <>
      <Profiler id={PANEL} onRender={(id) => renders.push(id)}>
        <AirPuvraProvider entity={home.store.getState().devices.purifier!}>
          <AirPuvraPowerPanel />
        </AirPuvraProvider>
      </Profiler>
      <PurifierScenes localDeviceId="purifier" onRowRender={(label) => renders.push(label)} />
    </>,
  );
  await expect.element(page.getByText(/^59:\d\d min\.$/)).toBeVisible();
  renders.length = 0; // forgets the first render of everything

  // Two renders mean that at least a second has passed.
  await expect.poll(() => rendersOf(ROW)).toBeGreaterThanOrEqual(2);
  await expect.poll(() => rendersOf(PANEL)).toBeGreaterThanOrEqual(2);

  expect(new Set(renders)).toEqual(new Set([ROW, PANEL]));
});
