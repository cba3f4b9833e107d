/*
 * Sets up the shared `CriterionEditor` for conditions. A constant holds what is particular to
 * them, such as texts, time format and time rows, and the screen joins it with the route's params:
 * the condition to edit, the existing ones and the callbacks. The screen keeps no state of its
 * own.
 */
import { type RouteProp, useRoute } from '@react-navigation/native';
import type { AppScreens } from '#/core/navigation/navigation';
import type { ModalRoute } from '#/core/navigation/routes';
import type { AutomationCondition, TimeWindow } from '#/devices/schedules/automation';
import { TaskEditLocation } from '../taskEditor/taskEdit';
import { CriterionEditor, type CriterionKind } from './CriterionEditor';
import { conditionFormat } from './timeFormats';

declare module '#/core/navigation/navigation' {
  interface ScreenParams {
    /**
     * The params contain functions, so the result goes back to the calling screen by a call and
     * not through the store.
     */
    [ModalRoute.EDIT_CONDITION]: {
      handleSubmitCondition(condition: AutomationCondition): void;
      /** Missing for a new condition. */
      handleRemoveCondition?(): void;
      condition?: AutomationCondition;
      /** The automation's existing conditions, used to number a new condition that has no name. */
      conditions?: readonly AutomationCondition[];
      alreadyConditionedDevices?: readonly string[];
    };
  }
}

/**
 * Created once outside the component, so each render passes the editor the same object. A
 * `TimeWindow` needs two rows, one for the time after which and one for the time before which the
 * automation may run.
 */
const conditions: CriterionKind<TimeWindow> = {
  tag: 'EditConditionScreen',
  location: TaskEditLocation.AUTOMATION_EDIT_CONDITION,
  texts: 'conditions',
  headline: 'automation:conditions:add_new_condition',
  saveText: 'common:save',
  defaultNameKey: 'automation:conditions:condition_control_label',
  format: conditionFormat,
  times: [
    { label: 'common:after', pickerLabel: 'scene:duration' },
    { label: 'common:before', pickerLabel: 'scene:duration' },
  ],
};

/** The editor for a condition, which limits when an automation can run. */
export function EditConditionScreen() {
  const { params } = useRoute<RouteProp<AppScreens, typeof ModalRoute.EDIT_CONDITION>>();
  return (
    <CriterionEditor
      kind={conditions}
      params={params}
      criterion={params.condition}
      others={params.conditions}
      takenDevices={params.alreadyConditionedDevices}
      onSubmit={params.handleSubmitCondition}
      onRemove={params.handleRemoveCondition}
    />
  );
}
