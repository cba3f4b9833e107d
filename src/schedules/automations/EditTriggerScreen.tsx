import { type RouteProp, useRoute } from '@react-navigation/native';
import type { AppScreens } from '#/core/navigation/navigation';
import type { ModalRoute } from '#/core/navigation/routes';
import type { AutomationTrigger, TimeOfDay } from '#/devices/schedules/automation';
import { TaskEditLocation } from '../taskEditor/taskEdit';
import { MomentEditor, type MomentKind } from './MomentEditor';
import { momentFormat } from './timeFormats';

declare module '#/core/navigation/navigation' {
  interface ScreenParams {
    [ModalRoute.EDIT_TRIGGER]: {
      handleSubmitTrigger(trigger: AutomationTrigger): void;
      /** For a trigger that is there already. */
      handleRemoveTrigger?(): void;
      trigger?: AutomationTrigger;
      /** Those of the automation so far; a new one without a name is numbered after them. */
      triggers?: readonly AutomationTrigger[];
      alreadyTriggeredDevices?: readonly string[];
    };
  }
}

const triggers: MomentKind<TimeOfDay> = {
  tag: 'EditTriggerScreen',
  location: TaskEditLocation.AUTOMATION_EDIT_TRIGGER,
  texts: 'triggers',
  headline: 'automation:triggers:add_new_trigger',
  saveText: 'automation:triggers:save_trigger',
  usualName: 'automation:triggers:title',
  format: momentFormat,
  times: [{ label: 'routine:routine_time_title', pickerLabel: 'routine:routine_time_title' }],
};

/** Says what starts an automation. */
export function EditTriggerScreen() {
  const { params } = useRoute<RouteProp<AppScreens, typeof ModalRoute.EDIT_TRIGGER>>();
  return (
    <MomentEditor
      kind={triggers}
      params={params}
      moment={params.trigger}
      others={params.triggers}
      takenDevices={params.alreadyTriggeredDevices}
      onSubmit={params.handleSubmitTrigger}
      onRemove={params.handleRemoveTrigger}
    />
  );
}
