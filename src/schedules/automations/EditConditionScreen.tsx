import { type RouteProp, useRoute } from '@react-navigation/native';
import type { AppScreens } from '#/core/navigation/navigation';
import type { ModalRoute } from '#/core/navigation/routes';
import type { AutomationCondition, TimeWindow } from '#/devices/schedules/automation';
import { TaskEditLocation } from '../taskEditor/taskEdit';
import { MomentEditor, type MomentKind } from './MomentEditor';
import { windowFormat } from './timeFormats';

declare module '#/core/navigation/navigation' {
  interface ScreenParams {
    [ModalRoute.EDIT_CONDITION]: {
      handleSubmitCondition(condition: AutomationCondition): void;
      /** For a condition that is there already. */
      handleRemoveCondition?(): void;
      condition?: AutomationCondition;
      /** Those of the automation so far; a new one without a name is numbered after them. */
      conditions?: readonly AutomationCondition[];
      alreadyConditionedDevices?: readonly string[];
    };
  }
}

const conditions: MomentKind<TimeWindow> = {
  tag: 'EditConditionScreen',
  location: TaskEditLocation.AUTOMATION_EDIT_CONDITION,
  texts: 'conditions',
  headline: 'automation:conditions:add_new_condition',
  saveText: 'common:save',
  usualName: 'automation:conditions:condition_control_label',
  format: windowFormat,
  times: [
    { label: 'common:after', pickerLabel: 'scene:duration' },
    { label: 'common:before', pickerLabel: 'scene:duration' },
  ],
};

/** Says when an automation may run. */
export function EditConditionScreen() {
  const { params } = useRoute<RouteProp<AppScreens, typeof ModalRoute.EDIT_CONDITION>>();
  return (
    <MomentEditor
      kind={conditions}
      params={params}
      moment={params.condition}
      others={params.conditions}
      takenDevices={params.alreadyConditionedDevices}
      onSubmit={params.handleSubmitCondition}
      onRemove={params.handleRemoveCondition}
    />
  );
}
