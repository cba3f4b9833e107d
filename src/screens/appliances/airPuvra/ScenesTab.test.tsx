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

test.each([
  ['the duration of a scenario', { time: '45 min.', scenarioId: MEETING }],
  ['the countdown of the running scenario', { time: /^59:\d\d min\.$/, scenarioId: BABY }],
])('a press on %s opens the editor', async (_, { time, scenarioId }) => {
  registerScreens({ [ModalRoute.EDIT_AIR_PUVRA_SCENE]: true });
  home.show(<PurifierScenes localDeviceId="purifier" />);

  await userEvent.click(page.getByText(time), { force: true }); // the press goes through the text to the row

  expect(navigate).toHaveBeenCalledExactlyOnceWith(ModalRoute.EDIT_AIR_PUVRA_SCENE, { scenarioId });
});

test('a countdown renders only its own row and panel every second', async () => {
  const renders: string[] = [];
  const rendersOf = (name: string) => renders.filter((rendered) => rendered === name).length;
  home.show(
    <>
      <Profiler id="panel" onRender={(id) => renders.push(id)}>
        <AirPuvraProvider entity={home.store.getState().devices.purifier!}>
          <AirPuvraPowerPanel />
        </AirPuvraProvider>
      </Profiler>
      <PurifierScenes localDeviceId="purifier" onRowRender={(label) => renders.push(label)} />
    </>,
  );
  await expect.element(page.getByText(/^59:\d\d min\.$/)).toBeVisible();
  renders.length = 0;

  await expect.poll(() => rendersOf('baby')).toBeGreaterThanOrEqual(2);
  await expect.poll(() => rendersOf('panel')).toBeGreaterThanOrEqual(2);

  expect(new Set(renders)).toEqual(new Set(['baby', 'panel']));
});
