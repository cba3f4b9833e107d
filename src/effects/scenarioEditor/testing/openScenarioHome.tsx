import { expect, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { useConnectionStore } from '#/communication/connections/connectionStore';
import { openTestControls } from '#/control/testing/openTestControls';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { ProductIds } from '#/core/productIds';
import { airPuvraScenarios } from '#/devices/effects/airPuvraScenarios';
import type { Effect } from '#/devices/effects/effect';
import { effectActions } from '#/devices/effects/effectsSlice';
import { purifierPhase } from '#/devices/testing/scripts';
import { effectsCloud } from '../../testing/effectsCloud';
import { button, EmptyScreen, openScreen, showScreens } from '../../testing/showScreens';
import { AddNewAirPuvraSceneScreen } from '../AddNewAirPuvraSceneScreen';
import { EditAirPuvraSceneScreen } from '../EditAirPuvraSceneScreen';

/** A scenario that the user has created. */
const cooking: Effect = {
  id: 210,
  label: 'Cooking',
  colors: ['#ffffff'],
  commands: purifierPhase({ mode: 'pet', minutes: 7 }) + purifierPhase({ mode: 'gust', minutes: 3 }),
  air_purifier: true,
  duration: 10,
  icon: 'scene_smoking',
};

interface PurifierFields {
  runs?: string;
  minutesLeft?: number;
  connection?: 'cloud' | 'local';
}

/** The modes by their numbers in the protocol. */
const modes: Record<string, 'gust' | 'storm' | 'sleep' | 'pet'> = {
  3: 'gust',
  4: 'storm',
  6: 'sleep',
  7: 'pet',
};

/** The labels of built-in scenarios are keys of translated texts. */
const translatedLabels: Record<string, string> = { Smoking: 'smoking' };

const inSeconds = (milliseconds: number) => Math.floor(milliseconds / 1000);

/**
 * Opens a home with the scenario "Cooking" and the built-in ones, and the screens on which users edit them. The test has
 * to replace the app's API by `effectsCloud`.
 */
export async function openScenarioHome() {
  const home = openTestControls();
  effectsCloud.reset([...airPuvraScenarios, cooking]);
  home.store.dispatch(effectActions.setEffects([...airPuvraScenarios, cooking]));
  await showScreens(home, {
    List: EmptyScreen,
    [ModalRoute.ADD_AIR_PUVRA_SCENE]: AddNewAirPuvraSceneScreen,
    [ModalRoute.EDIT_AIR_PUVRA_SCENE]: EditAirPuvraSceneScreen,
  });

  const saveButton = button('Save');
  const stateRequests = vi.fn(async () => {});
  /** When the user has last pressed "Save", in seconds. */
  let savedAt = 0;

  const findOnPhone = (label: string) => findByLabel(home.store.getState().effects.list, label);
  /** Changes a scenario on the phone and in the cloud. */
  function store(name: string, change: Partial<Effect>) {
    home.store.dispatch(effectActions.updateEffect({ ...change, id: findOnPhone(name).id }));
    effectsCloud.store([findOnPhone(name)]);
  }

  const scenarioHome = {
    saveButton,

    /** Adds a purifier that is on, and runs a scenario if one is given. */
    addPurifier(name: string, { runs, minutesLeft = 2, connection = 'local' }: PurifierFields = {}) {
      const scenario = runs && { active_scene: String(findOnPhone(runs).id) };
      home.addDevice(name, { status: 'on', ...scenario }, { productId: ProductIds.AIR_PUVRA });
      home.connect(name, { type: connection });
      useConnectionStore.getState().getConnection(name)!.client!.request = stateRequests;
      if (runs) store(runs, { running_until: inSeconds(Date.now()) + minutesLeft * 60 });
    },

    /** Opens the form for a new scenario, and enters its name. The form starts with one phase. */
    async openNewScenario(name: string) {
      navigate(ModalRoute.ADD_AIR_PUVRA_SCENE);
      await userEvent.fill(page.getByRole('textbox'), name);
      await userEvent.tab();
    },

    async openScenario(name: string) {
      const { id } = findOnPhone(translatedLabels[name] ?? name);
      navigate(ModalRoute.EDIT_AIR_PUVRA_SCENE, { scenarioId: id });
      await expect.element(page.getByRole('textbox')).toHaveValue(name);
    },

    /** Selects storm mode in the first phase of the open scenario. */
    async selectStormMode() {
      await page.getByRole('button', { name: 'Storm mode', exact: true }).first().click();
    },

    /** Removes the only phase of the open scenario. Its button is covered until the user swipes the phase aside. */
    removePhase() {
      (button('Remove').element() as HTMLElement).click();
    },

    async save() {
      savedAt = inSeconds(Date.now());
      await saveButton.click();
      await expect.poll(openScreen).toBe('List');
    },

    /** Changes a scenario that a purifier runs, and waits until the app has sent all commands. */
    async changeFirstPhaseToStormMode(name: string) {
      await scenarioHome.openScenario(name);
      await scenarioHome.selectStormMode();
      await scenarioHome.save();
      // After the commands, the app requests the purifier's state.
      await expect.poll(() => stateRequests.mock.calls.length).toBeGreaterThan(0);
    },

    /** Removes a scenario in its form, which then closes. */
    async removeScenario(name: string) {
      await requestRemoval(name);
      await expect.poll(openScreen).toBe('List');
    },

    /** Tries to remove a scenario. The cloud refuses that, so the form stays open. */
    async removeScenarioAndGetRefused(name: string) {
      effectsCloud.refuseNextRemoval();
      await requestRemoval(name);
      await expect.element(saveButton).toBeEnabled(); // the cloud has answered
      expect(openScreen()).toBe(ModalRoute.EDIT_AIR_PUVRA_SCENE);
    },

    /** Replaces the phases of a stored scenario by one that takes 0 minutes. */
    storeWithoutDuration(name: string) {
      store(name, { duration: 0, commands: purifierPhase({ mode: 'gust', minutes: 0 }) });
    },

    /** Returns a scenario that the phone has stored, with a description of its phases in place of their commands. */
    onPhone: (label: string) => describeScenario(findOnPhone(label)),

    /** Returns a scenario that the cloud has stored, in the same form. */
    inCloud: (label: string) => describeScenario(findByLabel(effectsCloud.effects, label)),

    /** Returns the names of the scenarios that the app has asked the cloud to remove. */
    getRemovedFromCloud: () =>
      effectsCloud.api.deleteEffects.mock.calls.map(([ids]) => {
        expect(ids).toEqual([cooking.id]);
        return cooking.label;
      }),

    /** Returns how long the phone expects a scenario to run, counted from the moment when the user saved it. */
    getMinutesLeft: (name: string) => Math.floor(((findOnPhone(name).running_until ?? 0) - savedAt) / 60),

    /** Returns what the app has sent to purifiers since the last call, such as "Kitchen stops". */
    takeCommands: () =>
      home.takeSent().map(([purifier, { commands, scene, ...message }]) => {
        if (message.action === 'delete') {
          expect(message).toEqual({ type: 'routine', action: 'delete', id: '0' });
          return `${purifier} stops`;
        }
        expect(message).toEqual({ type: 'routine', action: 'routine_run', id: '0' });
        const { label } = home.store.getState().effects.list.find(({ id }) => String(id) === scene)!;
        return `${purifier} starts ${label}: ${describePhases(String(commands)).join(', ')}`;
      }),
  };

  /** Presses "Remove" in the form of a scenario, and confirms it. */
  async function requestRemoval(name: string) {
    await scenarioHome.openScenario(name);
    const removeFromHeader = page.getByRole('button', { name: 'Remove', exact: true }).first();
    await removeFromHeader.click();
    await button('Yes').click();
    await expect.poll(() => effectsCloud.api.deleteEffects.mock.calls.length).toBe(1);
  }

  return scenarioHome;
}

export type ScenarioHome = Awaited<ReturnType<typeof openScenarioHome>>;

function findByLabel(effects: readonly Effect[], label: string): Effect {
  const found = effects.filter((effect) => effect.label === label);
  expect(found, `scenarios with the name ${label}`).toHaveLength(1);
  return found[0]!;
}

function describeScenario({ commands, ...scenario }: Effect) {
  return { ...scenario, phases: describePhases(commands) };
}

/** Returns the phases of a script, such as "7 min. storm". Fails if the script contains anything else. */
function describePhases(script: string): string[] {
  const phases = [...script.matchAll(/rm (\d+) (\d+);/g)].map(([, mode, minutes]) => ({
    mode: modes[mode!]!,
    minutes: Number(minutes),
  }));
  expect(script).toBe(phases.map(purifierPhase).join(''));
  return phases.map(({ mode, minutes }) => `${minutes} min. ${mode}`);
}
