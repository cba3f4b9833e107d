import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { getOpenScreen, showScreens } from '#/control/testing/showScreens';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { ProductIds } from '#/core/productIds';
import { airPuvraScenarios } from '#/devices/effects/airPuvraScenarios';
import type { Effect } from '#/devices/effects/effect';
import { effectActions } from '#/devices/effects/effectsSlice';
import { button } from '#/ui/testing/button';
import { effectsCloud } from '../testing/effectsCloud';
import { AddNewAirPuvraSceneScreen } from './AddNewAirPuvraSceneScreen';
import { EditAirPuvraSceneScreen } from './EditAirPuvraSceneScreen';

// A scenario is a programme for air purifiers. It consists of phases, each with a mode and a duration: "rm 7 10;p 600000;" runs
// mode 7 for 10 minutes, which are 600,000 milliseconds. Mode 3 is for gusts, 4 for storms, 6 for sleep and 7 for pets.

vi.mock('#/communication/cloud/api/ApiProvider', () => import('../testing/effectsCloud'));

/** A scenario that the user has created. It takes 10 minutes. */
const cooking: Effect = {
  id: 210,
  label: 'Cooking',
  colors: ['#ffffff'],
  commands: 'rm 7 7;p 420000;rm 3 3;p 180000;',
  air_purifier: true,
  duration: 10,
  icon: 'scene_smoking',
};

const nameField = page.getByRole('textbox');
const saveButton = button('Save');

let home: ReturnType<typeof openTestControls>;
const findOnPhone = (id: number) => home.store.getState().effects.list.find((effect) => effect.id === id);

beforeEach(async () => {
  home = openTestControls();
  effectsCloud.reset([...airPuvraScenarios, cooking]);
  home.store.dispatch(effectActions.setEffects([...airPuvraScenarios, cooking]));
  await showScreens(home, {
    List: null,
    [ModalRoute.ADD_AIR_PUVRA_SCENE]: <AddNewAirPuvraSceneScreen />,
    [ModalRoute.EDIT_AIR_PUVRA_SCENE]: <EditAirPuvraSceneScreen />,
  });
});

describe('a new scenario', () => {
  beforeEach(async () => {
    navigate(ModalRoute.ADD_AIR_PUVRA_SCENE); // already has a phase of 10 minutes in gust mode
    await userEvent.fill(nameField, ' Reading ');
    await userEvent.tab();
  });

  it('is saved in the cloud and on the phone', async () => {
    await button('Add phase').click();
    await button('Sleep mode').last().click(); // for the second phase
    await save();

    const saved = {
      id: 206, // the built-in scenarios have the ids 200 to 205
      label: 'Reading', // without the spaces
      commands: 'rm 3 10;p 600000;rm 6 10;p 600000;',
      duration: 20,
      air_purifier: true,
      icon: 'scene_star',
    };
    expect(effectsCloud.effects).toEqual([...airPuvraScenarios, cooking, expect.objectContaining(saved)]);
    expect(home.store.getState().effects.list).toEqual(effectsCloud.effects);
  });

  it('can’t be saved without phases', async () => {
    await expect.element(saveButton).toBeEnabled();

    const removeButton = button('Remove').element() as HTMLElement;
    removeButton.click(); // it is covered until the user swipes the phase aside

    await expect.element(saveButton).toBeDisabled();
  });
});

it('a scenario can’t be saved if its phases take no time', async () => {
  store({ ...cooking, duration: 0, commands: 'rm 3 0;p 0;' });
  await open(cooking);
  await expect.element(saveButton).toBeDisabled();

  await button('Add phase').click(); // takes 10 minutes
  await expect.element(saveButton).toBeEnabled();
});

it('a built-in scenario keeps its translated name when the user changes a phase', async () => {
  const smoking = airPuvraScenarios.find(({ id }) => id === 201)!;
  await open(smoking, 'Smoking');
  await changeFirstPhaseToStormMode();
  await save();

  expect(effectsCloud.find(201)).toMatchObject({
    label: 'smoking', // the key of the translated name
    commands: 'rm 4 7;p 420000;rm 3 3;p 180000;',
    duration: 10,
  });
});

describe.each(['cloud', 'local'] as const)('with a %s connection, a changed scenario', (type) => {
  const now = Date.UTC(2026, 5, 1, 12) / 1000;
  const getEnd = () => findOnPhone(cooking.id)?.running_until;

  beforeEach(async () => {
    vi.setSystemTime(now * 1000);
    store({ ...cooking, running_until: now + 2 * 60 });
    addPurifier('Kitchen', cooking);
    addPurifier('Bedroom');
    home.setConnection('Kitchen', { type });
    home.setConnection('Bedroom', { type });

    await open(cooking);
    await button('Add phase').click(); // takes 10 minutes
    await save();
  });
  afterEach(() => void vi.useRealTimers());

  it('takes its full time again, which is now 20 minutes', async () => {
    await expect.poll(getEnd).toBe(now + 20 * 60);
  });

  it('starts again on the purifier that runs it', async () => {
    await expect.poll(getEnd).not.toBe(now + 2 * 60); // after that, the app sends no more commands

    expect(home.takeSent()).toEqual([
      {
        to: 'Kitchen',
        type: 'routine',
        action: 'routine_run',
        id: '0',
        scene: '210',
        commands: 'rm 7 7;p 420000;rm 3 3;p 180000;rm 3 10;p 600000;',
      },
    ]);
  });

  it('leads to a request for the purifier’s state, because purifiers don’t report a restart', async () => {
    await expect.poll(() => home.requestState.mock.calls).toEqual([['Kitchen']]);
  });
});

describe('when the user removes a scenario that a purifier runs,', () => {
  beforeEach(() => addPurifier('Kitchen', cooking));

  it('the purifier stops', async () => {
    await remove(cooking);
    await expect.poll(getOpenScreen).toBe('List');

    expect(home.takeSent()).toEqual([{ to: 'Kitchen', type: 'routine', action: 'delete', id: '0' }]);
    expect(effectsCloud.find(cooking.id)).toBeUndefined();
  });

  it('the purifier continues if the cloud refuses that', async () => {
    effectsCloud.refuseNextRemoval();
    await remove(cooking);
    await button('OK').click(); // closes the message that the cloud has refused it
    await expect.element(saveButton).toBeEnabled();

    expect(getOpenScreen()).toBe(ModalRoute.EDIT_AIR_PUVRA_SCENE);
    expect(home.takeSent()).toEqual([]);
    expect(findOnPhone(cooking.id)).toEqual(cooking);
  });

  async function remove(scenario: Effect) {
    await open(scenario);
    await page.getByRole('button', { name: 'Remove', exact: true }).first().click(); // in the header
    await button('Yes').click();
    await expect.poll(() => effectsCloud.api.deleteEffects.mock.calls).toEqual([[[scenario.id]]]);
  }
});

/** Stores a scenario on the phone and in the cloud. */
function store(scenario: Effect) {
  effectsCloud.store([scenario]);
  home.store.dispatch(effectActions.updateEffect(scenario));
}

/** Adds a purifier that is on, and runs this scenario. */
function addPurifier(name: string, scenario?: Effect) {
  const state = { status: 'on', ...(scenario && { active_scene: String(scenario.id) }) };
  home.addDevice(name, state, { productId: ProductIds.AIR_PUVRA });
}

async function open({ id, label }: Effect, shownName = label) {
  navigate(ModalRoute.EDIT_AIR_PUVRA_SCENE, { scenarioId: id });
  await expect.element(nameField).toHaveValue(shownName);
}

async function changeFirstPhaseToStormMode() {
  await page.getByRole('button', { name: 'Storm mode', exact: true }).first().click();
}

async function save() {
  await saveButton.click();
  await expect.poll(getOpenScreen).toBe('List');
}
