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
import { purifierPhase } from '#/devices/testing/scripts';
import { effectsCloud } from '../testing/effectsCloud';
import { button, EmptyScreen, openScreen, showScreens } from '../testing/showScreens';
import { AddNewAirPuvraSceneScreen } from './AddNewAirPuvraSceneScreen';
import { EditAirPuvraSceneScreen } from './EditAirPuvraSceneScreen';

/* A scenario is a scene for air purifiers. It consists of phases, each with a mode and a duration, and then ends. */

/** A built-in scenario. */
const smoking = airPuvraScenarios.find(({ label }) => label === 'smoking')!;
/** A scenario that the user has created. */
const cooking: Effect = { ...smoking, id: 210, label: 'Cooking' };

vi.mock('#/communication/cloud/api/ApiProvider', () => import('../testing/effectsCloud'));

const screens = {
  List: EmptyScreen,
  [ModalRoute.ADD_AIR_PUVRA_SCENE]: AddNewAirPuvraSceneScreen,
  [ModalRoute.EDIT_AIR_PUVRA_SCENE]: EditAirPuvraSceneScreen,
};

let home: ReturnType<typeof openTestControls>;
const save = button('Save');
const untilClosed = () => expect.poll(openScreen).toBe('List');

beforeEach(async () => {
  home = openTestControls();
  effectsCloud.reset([...airPuvraScenarios, cooking]);
  home.store.dispatch(effectActions.setEffects([...airPuvraScenarios, cooking]));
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
    const removeOnlyPhase = button('Remove').element() as HTMLElement;
    removeOnlyPhase.click();
    await expect.element(save).toBeDisabled();
  });

  it('is saved with its phases, under the first free id', async () => {
    await button('Add phase').click();
    await button('Sleep mode').click();
    await save.click();
    await untilClosed();

    const firstFreeId = 206;
    expect(effectsCloud.find(firstFreeId)).toMatchObject({
      label: 'Reading',
      duration: 20,
      commands: purifierPhase({ mode: 'gust', minutes: 10 }) + purifierPhase({ mode: 'sleep', minutes: 10 }),
      air_purifier: true,
      icon: 'scene_star',
    });
    expect(storedScenario(firstFreeId)).toEqual(effectsCloud.find(firstFreeId));
  });
});

it('a scenario can’t be saved while its phases take no time', async () => {
  // It would repeat without a pause until someone stops it.
  const endless = { ...cooking, duration: 0, commands: purifierPhase({ mode: 'gust', minutes: 0 }) };
  home.store.dispatch(effectActions.updateEffect(endless));
  navigate(ModalRoute.EDIT_AIR_PUVRA_SCENE, { scenarioId: endless.id });
  await expect.element(save).toBeDisabled();

  await button('Add phase').click();
  await expect.element(save).toBeEnabled();
});

describe('when the user chooses a stronger mode for a scenario that a purifier runs', () => {
  const strongerCommands =
    purifierPhase({ mode: 'storm', minutes: 7 }) + purifierPhase({ mode: 'gust', minutes: 3 });

  beforeEach(() => {
    addPurifier('purifier', { status: 'on', active_scene: String(smoking.id) });
    addPurifier('idle purifier', { status: 'on' });
  });

  it('the cloud saves the new phases, and keeps the name of the built-in scenario', async () => {
    await chooseStrongerMode();
    expect(effectsCloud.find(smoking.id)).toMatchObject({
      label: 'smoking',
      duration: 10,
      commands: strongerCommands,
    });
  });

  describe.each(['cloud', 'local'] as const)('over a %s connection,', (type) => {
    beforeEach(() => home.connect('purifier', { type }));

    it('only this purifier starts the scenario again', async () => {
      const { client } = useConnectionStore.getState().getConnection('purifier')!;
      const requestState = vi.spyOn(client!, 'request');

      await chooseStrongerMode();

      // The app requests their state after all commands, because purifiers don't report a restart.
      await expect.poll(() => requestState.mock.calls.length).toBeGreaterThan(0);
      expect(takeMessages()).toMatchObject([
        { to: 'purifier', action: 'routine_run', scene: String(smoking.id), commands: strongerCommands },
      ]);
    });

    it('the phone stores the scenario’s new end, even if it takes as long as before', async () => {
      const longAgo = 1;
      home.store.dispatch(effectActions.updateEffect({ id: smoking.id, running_until: longAgo }));
      const now = Math.floor(Date.now() / 1000);
      const tenMinutes = 600;

      await chooseStrongerMode();

      await expect
        .poll(() => storedScenario(smoking.id)?.running_until)
        .toBeGreaterThanOrEqual(now + tenMinutes);
    });
  });

  async function chooseStrongerMode() {
    navigate(ModalRoute.EDIT_AIR_PUVRA_SCENE, { scenarioId: smoking.id });
    await expect.element(page.getByRole('textbox')).toHaveValue('Smoking');
    const modeOfFirstPhase = page.getByRole('button', { name: 'Storm mode', exact: true }).first();
    await modeOfFirstPhase.click();
    await save.click();
    await untilClosed();
  }
});

describe('when the user removes a scenario that a purifier runs', () => {
  beforeEach(() => {
    addPurifier('purifier', { status: 'on', active_scene: String(cooking.id) });
    navigate(ModalRoute.EDIT_AIR_PUVRA_SCENE, { scenarioId: cooking.id });
  });

  it('the purifier stops', async () => {
    await removeScenario();
    await untilClosed();
    expect(effectsCloud.api.deleteEffects).toHaveBeenCalledExactlyOnceWith([cooking.id]);
    expect(takeMessages()).toMatchObject([{ to: 'purifier', id: '0', action: 'delete' }]);
  });

  it('nothing changes if the cloud refuses', async () => {
    effectsCloud.refuseNextRemoval();
    await removeScenario();

    await expect.poll(() => effectsCloud.api.deleteEffects.mock.calls.length).toBe(1);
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

/** Returns a scenario as the phone has stored it. */
function storedScenario(id: number) {
  return home.store.getState().effects.list.find((effect) => effect.id === id);
}

/** Returns what purifiers have received since the last call. */
function takeMessages() {
  return home.takeSent().map(([to, message]) => ({ to, ...message }));
}
