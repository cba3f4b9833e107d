import { type RouteProp, useNavigation, useRoute } from '@react-navigation/native';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { CommandRoutineAction, CommandType } from '#/communication/messages/commands';
import { useCommandState } from '#/control/deviceStateContext';
import type { AppScreens } from '#/core/navigation/navigation';
import type { ModalRoute } from '#/core/navigation/routes';
import { getState } from '#/core/store/storeAccess';
import type { Effect } from '#/devices/effects/effect';
import { getEffectById } from '#/devices/effects/effectsSlice';
import { useUserTask } from '#/ui/useUserTask';
import { type EditedEffect, joinEffect } from '../joinEffect';
import { findPlayers } from '../playing/findPlayers';
import { playEffect } from '../playing/playEffect';
import { storeScenarioEnd } from '../playing/storeScenarioEnd';
import { useEffectChange } from '../useEffectChange';
import { AirPuvraSceneFormView } from './AirPuvraSceneFormView';
import { AirpuvraScenarioProvider } from './AirpuvraScenarioProvider';

declare module '#/core/navigation/navigation' {
  interface ScreenParams {
    [ModalRoute.EDIT_AIR_PUVRA_SCENE]: { scenarioId: number };
  }
}

const SLOT_TO_EMPTY = { id: '0', action: CommandRoutineAction.DELETE };

/** What can be done to a scenario on the purifiers that run it. */
function useRunning(scenarioId: number) {
  const routes = useCommandState();
  const findRunning = () => findPlayers({ id: scenarioId, air_purifier: true });
  return {
    async playAnew(scenario: Effect) {
      const purifiers = findRunning();
      const taken = await Promise.all(purifiers.map((id) => playEffect(id, scenario, routes)));
      if (taken.includes(true)) storeScenarioEnd(scenario, true);
      // They have played it all along, and so have nothing to report.
      for (const id of purifiers) routes.fetchState(id, true);
    },
    async end() {
      const end = (id: string) => routes.sendCommand(id, CommandType.ROUTINE, SLOT_TO_EMPTY);
      // A purifier that doesn't answer ends the scenario by itself in time.
      await Promise.allSettled(findRunning().map(end));
    },
  };
}

export function EditAirPuvraSceneScreen() {
  const { t } = useTranslation();
  const navigation = useNavigation();
  const { params } = useRoute<RouteProp<AppScreens, typeof ModalRoute.EDIT_AIR_PUVRA_SCENE>>();
  const { scenarioId } = params;
  // As it was when the screen opened: that is what the user has changed.
  const [stored] = useState(() => getEffectById(scenarioId)(getState()));
  const changeEffects = useEffectChange();
  const { playAnew, end } = useRunning(scenarioId);

  const { run, isBusy } = useUserTask(async (change: () => Promise<boolean>) => {
    // The user may have left the screen by then.
    if ((await change()) && navigation.isFocused()) navigation.goBack();
  });

  const save = async (edited: EditedEffect, opened: EditedEffect) => {
    let scenario = { ...edited, id: scenarioId };
    const isSaved = await changeEffects((effects) => {
      scenario = joinEffect(scenarioId, opened, edited, effects);
      return scenario;
    });
    // A new name or icon is no reason to begin again.
    if (isSaved && edited.commands !== opened.commands) void playAnew(scenario);
    return isSaved;
  };

  const remove = async () => {
    const isRemoved = await changeEffects(() => scenarioId);
    if (isRemoved) await end();
    return isRemoved;
  };

  return (
    <AirpuvraScenarioProvider scenarioId={scenarioId}>
      <AirPuvraSceneFormView
        initialValues={stored}
        headline={t('scene:headline_edit')}
        isSaving={isBusy}
        onSave={(scenario, opened) => run(() => save(scenario, opened))}
        onRemove={() => run(remove)}
      />
    </AirpuvraScenarioProvider>
  );
}
