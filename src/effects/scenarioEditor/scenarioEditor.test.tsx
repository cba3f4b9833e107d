import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { useConnectionStore } from '#/communication/connections/connectionStore';
import type { DeviceState } from '#/communication/messages/deviceState';
import { openTestControls } from '#/control/testing/openTestControls';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { ProductIds } from '#/core/productIds';
import { airPuvraScenarios } from '#/devices/effects/airPuvraScenarios';
import type { Effect } from '#/devices/effects/effect';
import { effectActions } from '#/devices/effects/effectsSlice';
import { button, EmptyScreen, openScreen, showScreens } from '../testing/showScreens';
import { AddNewAirPuvraSceneScreen } from './AddNewAirPuvraSceneScreen';
import { EditAirPuvraSceneScreen } from './EditAirPuvraSceneScreen';

const api = vi.hoisted(() => ({ getEffects: vi.fn(), addUpdateEffects: vi.fn(), deleteEffects: vi.fn() }));
vi.mock('#/communication/cloud/api/ApiProvider', () => ({ useApi: () => api }));

const screens = {
  List: EmptyScreen,
  [ModalRoute.ADD_AIR_PUVRA_SCENE]: AddNewAirPuvraSceneScreen,
  [ModalRoute.EDIT_AIR_PUVRA_SCENE]: EditAirPuvraSceneScreen,
};

const smoking = airPuvraScenarios.find(({ label }) => label === 'smoking')!;
/** A scenario that the user has created. */
const cooking: Effect = { ...smoking, id: 210, label: 'Cooking' };

let home: ReturnType<typeof openTestControls>;
const save = button('Save');

beforeEach(async () => {
  vi.resetAllMocks();
  home = openTestControls();
  home.store.dispatch(effectActions.setEffects([...airPuvraScenarios, cooking]));
  api.getEffects.mockImplementation(async () => home.store.getState().effects.list);
  api.addUpdateEffects.mockResolvedValue('');
  api.deleteEffects.mockResolvedValue('');
  await showScreens(home, screens);
});

describe('a new scenario', () => {
  beforeEach(async () => {
    navigate(ModalRoute.ADD_AIR_PUVRA_SCENE);
    await userEvent.fill(page.getByRole('textbox'), ' Reading ');
    await userEvent.tab();
  });

  it('can’t be saved without phases', async () => {
    await expect.element(save).toBeEnabled();

    (button('Remove').element() as HTMLElement).click();

    await expect.element(save).toBeDisabled();
  });

  it('is saved with its phases, under the first free id', async () => {
    await button('Add phase').click();
    await button('Sleep mode').click();
    await save.click();

    await expect.poll(openScreen).toBe('List');
    expect(savedInCloud()).toMatchObject({
      id: 206,
      label: 'Reading',
      duration: 20,
      commands: 'rm 3 10;p 600000;rm 6 10;p 600000;',
      air_purifier: true,
      icon: 'scene_star',
    });
    expect(storedScenario(206)).toEqual(savedInCloud());
  });
});

it('can’t save a scenario without a duration', async () => {
  const endless = { ...cooking, duration: 0, commands: 'rm 3 0;p 0;' };
  home.store.dispatch(effectActions.updateEffect(endless));
  navigate(ModalRoute.EDIT_AIR_PUVRA_SCENE, { scenarioId: endless.id });
  await expect.element(save).toBeDisabled();

  await button('Add phase').click();

  await expect.element(save).toBeEnabled();
});

describe('changing a scenario that a purifier runs', () => {
  const STRONGER_COMMANDS = 'rm 4 7;p 420000;rm 3 3;p 180000;';

  beforeEach(() => {
    addPurifier('purifier', { status: 'on', active_scene: String(smoking.id) });
    addPurifier('idle purifier', { status: 'on' });
  });

  it.each(['cloud', 'local'] as const)('restarts it over a %s connection', async (type) => {
    home.connect('purifier', { type });
    const { client } = useConnectionStore.getState().getConnection('purifier')!;
    const requestState = vi.spyOn(client!, 'request');

    await makeSmokingStronger();

    await expect.poll(() => requestState.mock.calls.length).toBeGreaterThan(0);
    expect(takeMessages()).toMatchObject([
      { to: 'purifier', action: 'routine_run', scene: String(smoking.id), commands: STRONGER_COMMANDS },
    ]);
  });

  it.each(['cloud', 'local'] as const)(
    'stores its new end over a %s connection, even if it takes as long as before',
    async (type) => {
      home.connect('purifier', { type });
      home.store.dispatch(effectActions.updateEffect({ id: smoking.id, running_until: 1 }));
      const secondsNow = Math.floor(Date.now() / 1000);
      const TEN_MINUTES = 600;

      await makeSmokingStronger();

      expect(savedInCloud()).toMatchObject({
        id: smoking.id,
        label: 'smoking',
        duration: 10,
        commands: STRONGER_COMMANDS,
      });
      await expect
        .poll(() => storedScenario(smoking.id)?.running_until)
        .toBeGreaterThanOrEqual(secondsNow + TEN_MINUTES);
    },
  );

  async function makeSmokingStronger() {
    navigate(ModalRoute.EDIT_AIR_PUVRA_SCENE, { scenarioId: smoking.id });
    await expect.element(page.getByRole('textbox')).toHaveValue('Smoking');
    const modeOfFirstPhase = page.getByRole('button', { name: 'Storm mode', exact: true }).first();
    await modeOfFirstPhase.click();
    await save.click();
    await expect.poll(openScreen).toBe('List');
  }
});

describe('removing a scenario that a purifier runs', () => {
  beforeEach(() => {
    addPurifier('purifier', { status: 'on', active_scene: String(cooking.id) });
    navigate(ModalRoute.EDIT_AIR_PUVRA_SCENE, { scenarioId: cooking.id });
  });

  it('stops the purifier', async () => {
    await removeScenario();

    await expect.poll(openScreen).toBe('List');
    expect(api.deleteEffects).toHaveBeenCalledExactlyOnceWith([cooking.id]);
    expect(takeMessages()).toMatchObject([{ to: 'purifier', id: '0', action: 'delete' }]);
  });

  it('changes nothing if the cloud refuses', async () => {
    const refused = undefined;
    api.deleteEffects.mockResolvedValueOnce(refused);

    await removeScenario();

    await expect.poll(() => api.deleteEffects.mock.calls.length).toBe(1);
    await expect.element(save).toBeEnabled();
    expect(storedScenario(cooking.id)).toEqual(cooking);
    expect(openScreen()).toBe(ModalRoute.EDIT_AIR_PUVRA_SCENE);
    expect(takeMessages()).toEqual([]);
  });

  async function removeScenario() {
    const removeFromHeader = page.getByRole('button', { name: 'Remove', exact: true }).first();
    await removeFromHeader.click();
    await button('Yes').click();
  }
});

function addPurifier(id: string, state: DeviceState) {
  home.addDevice(id, state, { productId: ProductIds.AIR_PUVRA });
}

/** Returns the scenario that was last sent to the cloud. */
function savedInCloud(): Effect | undefined {
  return api.addUpdateEffects.mock.lastCall?.[0][0];
}

function storedScenario(id: number) {
  return home.store.getState().effects.list.find((effect) => effect.id === id);
}

/** Returns what purifiers have received since the last call. */
function takeMessages() {
  return home.takeSent().map(([to, message]) => ({ to, ...message }));
}
