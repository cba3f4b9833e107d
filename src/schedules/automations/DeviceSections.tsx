/*
 * Shows the device picker of an automation's part and, below it, one group of fields for each
 * supported type among the selected devices. The picker changes the selection in the shared state,
 * and the selection decides which groups appear. Each group reads and changes its own piece of
 * that state.
 */
import { useTranslation } from 'react-i18next';
import { DeviceTypes } from '#/devices/products/deviceTypes';
import { getDeviceTypeId } from '#/devices/products/productConfigs/localConfigs';
import { AirPuvraTasksSection } from '../taskEditor/AirPuvraTasksSection';
import { DevicesRow } from '../taskEditor/DevicesRow';
import { LampTasksSection } from '../taskEditor/LampTasksSection';
import { TaskEditLocation } from '../taskEditor/taskEdit';
import { VacuumCleanerTasksSection } from '../taskEditor/VacuumCleanerTasksSection';
import type { AutomationState } from './useAutomationState';

interface DeviceSectionsProps {
  /**
   * Turns off selecting several types of device for a trigger, and leaves out the air purifier's
   * fields for a condition.
   */
  location: TaskEditLocation;
  /** The group of texts under "automation", such as "triggers". */
  texts: string;
  /**
   * Created by the caller, which needs the same state to build the result when the user saves.
   */
  state: AutomationState;
  /** Devices that can't be chosen, because another trigger or action already has them. */
  takenDevices?: readonly string[];
}

/** The fields for the devices of a trigger, action or condition, and for what each type of device does. */
export function DeviceSections({ location, texts, state, takenDevices }: DeviceSectionsProps) {
  const { t } = useTranslation();
  // The group "triggers" gives the key "automation:triggers:title". The device picker and the
  // sections that take an overline share this text.
  const overline = t(`automation:${texts}:title`);
  // A set, so two lamps lead to one lamp section, while a lamp and a vacuum cleaner lead to two
  // sections. With nothing selected it is empty, and only the device picker shows.
  const types = new Set(state.entityState.selectedDevices.map(({ productId }) => getDeviceTypeId(productId)));
  return (
    <>
      <DevicesRow
        label={t('automation:actions:device_select_label')}
        overline={overline}
        state={state.entityState}
        dispatch={state.entityDispatch}
        multipleTypeOfDeviceSelectionDisabled={location === TaskEditLocation.AUTOMATION_EDIT_TRIGGER}
        alreadyTaskedDevices={takenDevices}
      />
      {types.has(DeviceTypes.LIGHT) && (
        <LampTasksSection
          state={state.lampState}
          dispatch={state.lampDispatch}
          entityState={state.entityState}
          location={location}
          title={t(`automation:${texts}:lamp`)}
          overline={overline}
        />
      )}
      {types.has(DeviceTypes.ZR2) && (
        <VacuumCleanerTasksSection
          state={state.vacuumCleanerState}
          dispatch={state.vacuumCleanerDispatch}
          title={t(`automation:${texts}:vacuum`)}
        />
      )}
      {types.has(DeviceTypes.PQ3) && location !== TaskEditLocation.AUTOMATION_EDIT_CONDITION && (
        <AirPuvraTasksSection
          state={state.airPuvraState}
          dispatch={state.airPuvraDispatch}
          location={location}
          title={t('tasks:task_control_label_air_puvra')}
          overline={overline}
        />
      )}
    </>
  );
}
