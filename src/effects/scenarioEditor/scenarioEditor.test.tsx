import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { TestScreens } from '#/control/testing/TestScreens';
import { navigate, navigationRef } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { ProductIds } from '#/core/productIds';
import { airPuvraScenarios } from '#/devices/effects/airPuvraScenarios';
import type { Effect } from '#/devices/effects/effect';
import { effectActions } from '#/devices/effects/effectsSlice';
import { AlertProvider } from '#/ui/alerts/AlertProvider';
import { AddNewAirPuvraSceneScreen } from './AddNewAirPuvraSceneScreen';
import { EditAirPuvraSceneScreen } from './EditAirPuvraSceneScreen';

vi.mock('#/communication/cloud/socket/socket');
const api = vi.hoisted(() => ({ getEffects: vi.fn(), addUpdateEffects: vi.fn(), deleteEffects: vi.fn() }));
vi.mock('#/communication/cloud/api/ApiProvider', () => ({ useApi: () => api }));

const button = (name: string) => page.getByRole('button', { name, exact: true });
const closed = () => expect.poll(() => navigationRef.getCurrentRoute()?.name).toBe('below');
const saved = () => api.addUpdateEffects.mock.lastCall?.[0][0] as Effect;

let controls: ReturnType<typeof openTestControls>;
beforeEach(async () => {
  controls = openTestControls();
  vi.resetAllMocks();
  api.getEffects.mockImplementation(async () => controls.store.getState().effects.list);
  api.addUpdateEffects.mockResolvedValue('');
  api.deleteEffects.mockResolvedValue('');
  controls.store.dispatch(effectActions.setEffects(airPuvraScenarios));
  controls.addDevice('puvra', { active_scene: '201', status: 'on' }, { productId: ProductIds.AIR_PUVRA });
  controls.show(
    <AlertProvider>
      <TestScreens
        screens={{
          below: () => null,
          [ModalRoute.ADD_AIR_PUVRA_SCENE]: AddNewAirPuvraSceneScreen,
          [ModalRoute.EDIT_AIR_PUVRA_SCENE]: EditAirPuvraSceneScreen,
        }}
      />
    </AlertProvider>,
  );
  await expect.poll(() => navigationRef.isReady()).toBe(true);
});

test('a new scenario takes the first free id; without phases it cannot be saved', async () => {
  navigate(ModalRoute.ADD_AIR_PUVRA_SCENE);
  await userEvent.fill(page.getByRole('textbox'), ' Cooking ');
  await userEvent.tab();
  (button('Remove').element() as HTMLElement).click();
  await expect.element(button('Save')).toBeDisabled();
  await button('Add phase').click();
  await button('Add phase').click();
  await button('Sleep mode').last().click();
  await button('Save').click();
  await closed();
  const cooking = { id: 206, label: 'Cooking', duration: 20, commands: 'rm 3 10;p 600000;rm 6 10;p 600000;' };
  expect(saved()).toMatchObject({ ...cooking, air_purifier: true, icon: 'scene_star' });
  expect(controls.store.getState().effects.list.at(-1)).toEqual(saved());
});

test('the running scenario starts anew with its new length and keeps its translated name', async () => {
  navigate(ModalRoute.EDIT_AIR_PUVRA_SCENE, { scenarioId: 201, localDeviceId: 'puvra' });
  await expect.element(page.getByRole('textbox')).toHaveValue('Smoking');
  await button('Add phase').click();
  const before = Math.floor(Date.now() / 1000);
  await button('Save').click();
  await closed();
  expect(saved()).toMatchObject({ id: 201, label: 'smoking', duration: 20 });
  expect(saved().running_until).toBeGreaterThanOrEqual(before + 1200);
  await expect
    .poll(() => controls.takeSent().map(([, message]) => message))
    .toContainEqual(expect.objectContaining({ type: 'routine' }));
});

test('a refused removal leaves the scenario where it is', async () => {
  const own = { ...airPuvraScenarios[0]!, id: 210, label: 'Own' };
  controls.store.dispatch(effectActions.addEffect(own));
  api.deleteEffects.mockResolvedValue(undefined);
  navigate(ModalRoute.EDIT_AIR_PUVRA_SCENE, { scenarioId: 210, localDeviceId: 'puvra' });
  await button('Remove').first().click();
  await button('Yes').click();
  await expect.poll(() => api.deleteEffects.mock.calls).toEqual([[[210]]]);
  expect(controls.store.getState().effects.list).toContainEqual(own);
  expect(navigationRef.getCurrentRoute()?.name).toBe(ModalRoute.EDIT_AIR_PUVRA_SCENE);
});
