/*
 * Edits one action of an automation: the user names it and selects devices with what they should
 * do. The route's params bring the action to edit and the callbacks that take the result, so this
 * screen stores nothing itself. On save it closes first, then turns the selection held by
 * `useAutomationState` into one record per device type and hands each of them to the caller.
 */
import { type NavigationProp, type RouteProp, useNavigation, useRoute } from '@react-navigation/native';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useConfigColorsAndTemperatures } from '#/control/lamps/useConfigColorsAndTemperatures';
import { numberName } from '#/core/duplicateNames';
import type { AppScreens } from '#/core/navigation/navigation';
import type { ModalRoute } from '#/core/navigation/routes';
import type { AutomationAction } from '#/devices/schedules/automation';
import { TaskEditLocation } from '../taskEditor/taskEdit';
import { buildAutomationDevices } from './buildAutomationDevices';
import { DeviceSections } from './DeviceSections';
import { PartEditor } from './PartEditor';
import { useAutomationState } from './useAutomationState';

/**
 * Declaration merging adds this route to the shared `ScreenParams`, so that the params are
 * type-checked.
 */
declare module '#/core/navigation/navigation' {
  interface ScreenParams {
    [ModalRoute.EDIT_ACTION]: {
      /** Called after the screen has closed, once for each type of device. */
      handleSubmitAction(action: AutomationAction): void;
      /** Missing for a new action. */
      handleRemoveAction?(): void;
      action?: AutomationAction;
      /** The automation's existing actions, used to number a new action that has no name. */
      actions?: readonly AutomationAction[];
      alreadyActionedDevices?: readonly string[];
    };
  }
}

const LOCATION = TaskEditLocation.AUTOMATION_EDIT_ACTION;
const TEXTS = 'actions';

export function EditActionScreen() {
  const { params } = useRoute<RouteProp<AppScreens, typeof ModalRoute.EDIT_ACTION>>();
  const { action, actions = [] } = params;
  const { t } = useTranslation();
  const navigation = useNavigation<NavigationProp<AppScreens>>();
  const presets = useConfigColorsAndTemperatures();
  const state = useAutomationState(LOCATION, params);
  // Only the first render reads the action's name. Later renders keep what the user has typed.
  const [name, setName] = useState(action?.name ?? '');

  const save = () => {
    // A second tap can arrive while the screen is closing. It has lost focus by then, so the tap
    // neither goes back twice nor submits the action again.
    if (!navigation.isFocused()) return;
    navigation.goBack();
    // An unnamed action that follows two others is numbered with 3. The name is settled before the
    // loop, so that all records of a mixed selection share it.
    const actionName =
      name || numberName(actions, t('automation:actions:action_control_label'), actions.length + 1);
    for (const devices of buildAutomationDevices(LOCATION, state, presets))
      params.handleSubmitAction({ ...devices, name: actionName });
  };

  return (
    <PartEditor
      texts={TEXTS}
      headline={t('automation:actions:add_new_action')}
      name={name}
      onChangeName={setName}
      nameReturnKey="done"
      onRemove={params.handleRemoveAction}
      saveText={t('automation:actions:save_action')}
      isComplete={state.entityState.selectedDevices.length > 0}
      onSave={save}
    >
      <DeviceSections
        location={LOCATION}
        texts={TEXTS}
        state={state}
        takenDevices={params.alreadyActionedDevices}
      />
    </PartEditor>
  );
}
