import { type RouteProp, useNavigation, useRoute } from '@react-navigation/native';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { CommandRoutineAction, CommandType } from '#/communication/messages/commands';
import { useCommandState } from '#/control/deviceStateContext';
import { useCommandGroupState } from '#/control/groups/useCommandGroupState';
import { useDeviceGroupStateSelector } from '#/control/groups/useDeviceGroupStateSelector';
import { useDeviceStateSelector } from '#/control/useDeviceState';
import type { AppScreens } from '#/core/navigation/navigation';
import type { ModalRoute } from '#/core/navigation/routes';
import { getState } from '#/core/store/storeAccess';
import type { Effect } from '#/devices/effects/effect';
import { getEffectById } from '#/devices/effects/effectsSlice';
import { ActiveSceneTraitId } from '#/devices/products/traitIds';
import { useUserTask } from '#/ui/useUserTask';
import { type EditedEffect, joinEffect } from '../joinEffect';
import { storeScenarioEnd } from '../playing/storeScenarioEnd';
import { useEffectControl, useGroupEffectControl } from '../playing/useEffectControl';
import { useEffectChange } from '../useEffectChange';
import { AirPuvraSceneFormView } from './AirPuvraSceneFormView';
import { AirpuvraScenarioProvider } from './AirpuvraScenarioProvider';

declare module '#/core/navigation/navigation' {
  interface ScreenParams {
    /** With the purifier or the group beside whose controls the scenario was opened. */
    [ModalRoute.EDIT_AIR_PUVRA_SCENE]: {
      scenarioId: number;
      localDeviceId?: string;
      deviceGroupId?: string;
    };
  }
}

const SLOT_TO_EMPTY = { id: '0', action: CommandRoutineAction.DELETE };

/** What can be done to a scenario where it runs, on one purifier or on a group. */
function useRunning(scenarioId: number, localDeviceId?: string, deviceGroupId?: string) {
  const { sendCommand, fetchState } = useCommandState();
  const { sendGroupCommand } = useCommandGroupState(deviceGroupId, false);
  const onDevice = useDeviceStateSelector(localDeviceId, ActiveSceneTraitId);
  const [onGroup] = useDeviceGroupStateSelector(deviceGroupId, ActiveSceneTraitId);
  const playOnDevice = useEffectControl(localDeviceId);
  const playOnGroup = useGroupEffectControl(deviceGroupId);
  return {
    isActive: String(localDeviceId ? onDevice : onGroup) === String(scenarioId),
    async playAnew(scenario: Effect) {
      const play = playOnDevice ?? playOnGroup;
      const players = (await play?.(scenario)) ?? [];
      if (players.length > 0) storeScenarioEnd(scenario, true);
      // They have played it all along, and so have nothing to report.
      for (const player of players) fetchState(player, true);
    },
    async end() {
      if (!localDeviceId) return sendGroupCommand(CommandType.ROUTINE, SLOT_TO_EMPTY);
      // A purifier that doesn't answer ends the scenario by itself in time.
      return sendCommand(localDeviceId, CommandType.ROUTINE, SLOT_TO_EMPTY)?.catch(() => {});
    },
  };
}

export function EditAirPuvraSceneScreen() {
  const { t } = useTranslation();
  const navigation = useNavigation();
  const { params } = useRoute<RouteProp<AppScreens, typeof ModalRoute.EDIT_AIR_PUVRA_SCENE>>();
  const { scenarioId, localDeviceId, deviceGroupId } = params;
  // As it was when the screen opened: that is what the user has changed.
  const [stored] = useState(() => getEffectById(scenarioId)(getState()));
  const changeEffects = useEffectChange();
  const { isActive, playAnew, end } = useRunning(scenarioId, localDeviceId, deviceGroupId);

  const { run, isBusy } = useUserTask(async (change: () => Promise<boolean>) => {
    // The user may have left the screen by then.
    if ((await change()) && navigation.isFocused()) navigation.goBack();
  });

  const save = async (edited: EditedEffect, opened: EditedEffect) => {
    let scenario = { ...edited, id: scenarioId };
    let isNewScript = false;
    const isSaved = await changeEffects((effects) => {
      scenario = joinEffect(scenarioId, opened, edited, effects);
      isNewScript = effects.find(({ id }) => id === scenarioId)?.commands !== scenario.commands;
      return scenario;
    });
    // A new name or icon is no reason to begin again.
    if (isSaved && isActive && isNewScript) void playAnew(scenario);
    return isSaved;
  };

  const remove = async () => {
    const isRemoved = await changeEffects(() => scenarioId);
    if (isRemoved && isActive) await end();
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
