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
import { type EditedEffect, mergeEffect } from '../mergeEffect';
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

const DELETE_SCENE_COMMAND = { id: '0', action: CommandRoutineAction.DELETE };

/** Returns functions that restart or stop the scenario on the purifiers that are running it. */
function useRunningPurifiers(scenarioId: number) {
  const operations = useCommandState();
  const findRunning = () => findPlayers({ id: scenarioId, air_purifier: true });
  return {
    async restart(scenario: Effect) {
      const purifiers = findRunning();
      const taken = await Promise.all(purifiers.map((id) => playEffect(id, scenario, operations)));
      if (taken.includes(true)) storeScenarioEnd(scenario);
      // Fetches the purifiers' state, because they don't report a restart of the same scenario.
      for (const id of purifiers) operations.fetchState(id, true);
    },
    async stop() {
      const stop = (id: string) => operations.sendCommand(id, CommandType.ROUTINE, DELETE_SCENE_COMMAND);
      // If a purifier doesn't respond, its scenario still ends when its time is up.
      await Promise.allSettled(findRunning().map(stop));
    },
  };
}

export function EditAirPuvraSceneScreen() {
  const { t } = useTranslation();
  const navigation = useNavigation();
  const { params } = useRoute<RouteProp<AppScreens, typeof ModalRoute.EDIT_AIR_PUVRA_SCENE>>();
  const { scenarioId } = params;
  // The scenario as it was when the screen opened, to find out what the user has changed.
  const [stored] = useState(() => getEffectById(scenarioId)(getState()));
  const changeEffects = useEffectChange();
  const { restart, stop } = useRunningPurifiers(scenarioId);

  const { run, isBusy } = useUserTask(async (change: () => Promise<boolean>) => {
    // The user may have left the screen in the meantime.
    if ((await change()) && navigation.isFocused()) navigation.goBack();
  });

  const save = async (edited: EditedEffect, opened: EditedEffect) => {
    let scenario = { ...edited, id: scenarioId };
    const isSaved = await changeEffects((effects) => {
      scenario = mergeEffect(scenarioId, opened, edited, effects);
      return scenario;
    });
    if (isSaved && edited.commands !== opened.commands) void restart(scenario);
    return isSaved;
  };

  const remove = async () => {
    const isRemoved = await changeEffects(() => scenarioId);
    if (isRemoved) await stop();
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
