import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { useConnectionStore } from '#/communication/connections/connectionStore';
import { openTestControls } from '#/control/testing/openTestControls';
import { TestScreens } from '#/control/testing/TestScreens';
import { navigate, navigationRef } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { ProductIds } from '#/core/productIds';
import { airPuvraScenarios } from '#/devices/effects/airPuvraScenarios';
import type { Effect } from '#/devices/effects/effect';
import { effectActions, getEffectById } from '#/devices/effects/effectsSlice';
import { AlertProvider } from '#/ui/alerts/AlertProvider';
import { AddNewAirPuvraSceneScreen } from './AddNewAirPuvraSceneScreen';
import { EditAirPuvraSceneScreen } from './EditAirPuvraSceneScreen';

vi.mock('#/communication/cloud/socket/socket');
const api = vi.hoisted(() => ({
  getEffects: vi.fn(),
  addUpdateEffects: vi.fn(),
  addUpdateEffectsWithoutThirdParty: vi.fn(),
  deleteEffects: vi.fn(),
}));
vi.mock('#/communication/cloud/api/ApiProvider', () => ({ useApi: () => api }));

const button = (name: string) => page.getByRole('button', { name, exact: true });
const closed = () => expect.poll(() => navigationRef.getCurrentRoute()?.name).toBe('below');
const saved = () => api.addUpdateEffects.mock.lastCall?.[0][0] as Effect;

const Below = () => null;

let controls: ReturnType<typeof openTestControls>;
beforeEach(async () => {
  vi.resetAllMocks();
  controls = openTestControls();
  api.getEffects.mockImplementation(async () => controls.store.getState().effects.list);
  api.addUpdateEffects.mockResolvedValue('');
  api.addUpdateEffectsWithoutThirdParty.mockResolvedValue('');
  api.deleteEffects.mockResolvedValue('');
  controls.store.dispatch(effectActions.setEffects(airPuvraScenarios));
  controls.addDevice('puvra', { active_scene: '201', status: 'on' }, { productId: ProductIds.AIR_PUVRA });
  controls.show(
    <AlertProvider>
      <TestScreens
        screens={{
          below: Below,
          [ModalRoute.ADD_AIR_PUVRA_SCENE]: AddNewAirPuvraSceneScreen,
          [ModalRoute.EDIT_AIR_PUVRA_SCENE]: EditAirPuvraSceneScreen,
        }}
      />
    </AlertProvider>,
  );
  await expect.poll(() => navigationRef.isReady()).toBe(true);
});

test('a new scenario gets the first free id, and cannot be saved without phases', async () => {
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

test('a scenario without a duration cannot be saved', async () => {
  const endless = { id: 210, label: 'Endless', duration: 0, commands: 'rm 3 0;p 0;' };
  controls.store.dispatch(effectActions.addEffect({ ...airPuvraScenarios[0]!, ...endless }));
  navigate(ModalRoute.EDIT_AIR_PUVRA_SCENE, { scenarioId: 210 });
  await expect.element(button('Save')).toBeDisabled();
  await button('Add phase').click();
  await expect.element(button('Save')).toBeEnabled();
});

test.each([
  ['through the cloud', 'cloud'],
  ['locally', 'local'],
] as const)(
  'a purifier connected %s restarts a changed scenario, with a new end even if its length is the same',
  async (_, type) => {
    controls.connect('puvra', { type });
    const { client } = useConnectionStore.getState().getConnection('puvra')!;
    const requestState = vi.spyOn(client!, 'request');
    controls.addDevice('idle', { status: 'on' }, { productId: ProductIds.AIR_PUVRA });
    controls.store.dispatch(effectActions.updateEffect({ id: 201, running_until: 1 }));
    navigate(ModalRoute.EDIT_AIR_PUVRA_SCENE, { scenarioId: 201 });
    await expect.element(page.getByRole('textbox')).toHaveValue('Smoking');
    await button('Storm mode').first().click();
    const before = Math.floor(Date.now() / 1000);
    await button('Save').click();
    await closed();
    const commands = 'rm 4 7;p 420000;rm 3 3;p 180000;';
    expect(saved()).toMatchObject({ id: 201, label: 'smoking', duration: 10, commands });
    const end = () => getEffectById(201)(controls.store.getState())?.running_until;
    await expect.poll(end).toBeGreaterThanOrEqual(before + 600);
    expect(controls.takeSent()).toMatchObject([
      ['puvra', { action: 'routine_run', scene: '201', commands }, undefined],
    ]);
    expect(requestState).toHaveBeenCalled();
  },
);

test('removing a scenario stops it on its purifier, unless the cloud refuses', async () => {
  const own = { ...airPuvraScenarios[0]!, id: 210, label: 'Own' };
  controls.store.dispatch(effectActions.addEffect(own));
  controls.report('puvra', { active_scene: '210' });
  api.deleteEffects.mockResolvedValueOnce(undefined);
  navigate(ModalRoute.EDIT_AIR_PUVRA_SCENE, { scenarioId: 210 });
  const remove = async () => {
    await button('Remove').first().click();
    await button('Yes').click();
  };
  await remove();
  await expect.poll(() => api.deleteEffects.mock.calls).toEqual([[[210]]]);
  expect(controls.store.getState().effects.list).toContainEqual(own);
  expect(navigationRef.getCurrentRoute()?.name).toBe(ModalRoute.EDIT_AIR_PUVRA_SCENE);
  expect(controls.takeSent()).toEqual([]);
  await remove();
  await closed();
  expect(controls.takeSent()).toMatchObject([['puvra', { id: '0', action: 'delete' }, undefined]]);
});
