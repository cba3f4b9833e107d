/*
 * Sets up the shared `CriterionEditor` for triggers. The route's params bring the trigger to edit,
 * the existing ones and the callbacks, and the screen maps them to the editor's neutral props,
 * such as `criterion` and `others`. It holds no state, and the finished trigger goes to the caller
 * through `handleSubmitTrigger`.
 */
import { type RouteProp, useRoute } from '@react-navigation/native';
import type { AppScreens } from '#/core/navigation/navigation';
import type { ModalRoute } from '#/core/navigation/routes';
import type { AutomationTrigger, TimeOfDay } from '#/devices/schedules/automation';
import { TaskEditLocation } from '../taskEditor/taskEdit';
import { CriterionEditor, type CriterionKind } from './CriterionEditor';
import { triggerFormat } from './timeFormats';

declare module '#/core/navigation/navigation' {
  interface ScreenParams {
    [ModalRoute.EDIT_TRIGGER]: {
      handleSubmitTrigger(trigger: AutomationTrigger): void;
      /** Missing for a new trigger. */
      handleRemoveTrigger?(): void;
      /**
       * Left out for a new trigger.
       */
      trigger?: AutomationTrigger;
      /** The automation's existing triggers, used to number a new trigger that has no name. */
      triggers?: readonly AutomationTrigger[];
      alreadyTriggeredDevices?: readonly string[];
    };
  }
}

/**
 * A trigger has a single `TimeOfDay`, hence one entry in `times`, whereas a time window needs two.
 * As a constant outside the component, it stays the same object across renders.
 */
const triggers: CriterionKind<TimeOfDay> = {
  tag: 'EditTriggerScreen',
  location: TaskEditLocation.AUTOMATION_EDIT_TRIGGER,
  texts: 'triggers',
  headline: 'automation:triggers:add_new_trigger',
  saveText: 'automation:triggers:save_trigger',
  defaultNameKey: 'automation:triggers:title',
  format: triggerFormat,
  times: [{ label: 'routine:routine_time_title', pickerLabel: 'routine:routine_time_title' }],
};

export function EditTriggerScreen() {
  const { params } = useRoute<RouteProp<AppScreens, typeof ModalRoute.EDIT_TRIGGER>>();
  return (
    <CriterionEditor
      kind={triggers}
      params={params}
      criterion={params.trigger}
      others={params.triggers}
      takenDevices={params.alreadyTriggeredDevices}
      onSubmit={params.handleSubmitTrigger}
      onRemove={params.handleRemoveTrigger}
    />
  );
}
