import { useTranslation } from 'react-i18next';
import { useSelector } from 'react-redux';
import { ProductIds } from '#/core/productIds';
import type { StoreState } from '#/core/store/storeAccess';
import { joinNames } from '#/devices/composeSelectionName';
import { getDeviceFieldByKey } from '#/devices/devicesSlice';
import { getEffects } from '#/devices/effects/effectsSlice';
import type { ScheduleTask } from '#/devices/schedules/scheduleTask';
import { ProductIcon } from '#/ui/ProductIcon';
import { describeTask } from './describeTask';
import { RemovableItem } from './RemovableItem';
import { generateEntityInitialState, readHome } from './taskEditor/entitySelectionState';
import { TaskEditLocation } from './taskEditor/taskEdit';

interface TaskItemProps {
  task: ScheduleTask;
  onPress(): void;
  handleRemoveTask(): void;
}

/** A task's row in the editor for routines or timers. */
export function TaskItem({ task, onPress, handleRemoveTask }: TaskItemProps) {
  const { t } = useTranslation();
  const effects = useSelector(getEffects);
  const productId = useSelector(getDeviceFieldByKey(task.devices[0] ?? '', 'productId'));
  const name = useSelector((state: StoreState) => composeName(task, state));
  const defaultProduct = getDefaultProduct(task);
  return (
    <RemovableItem
      name={name}
      summary={describeTask(task, effects, t)}
      icon={defaultProduct && <ProductIcon productId={productId ?? defaultProduct} />}
      onPress={onPress}
      onRemove={handleRemoveTask}
    />
  );
}

/**
 * Returns the name that the task's editor shows, made of the current names of rooms, groups and devices. The stored
 * name is used only if this phone knows none of the task's devices.
 */
function composeName(task: ScheduleTask, state: StoreState): string {
  const choice = generateEntityInitialState(TaskEditLocation.EDIT_TASK, readHome(state), { task });
  return joinNames(choice.selectedDevices, choice.selectedRooms, choice.selectedDeviceGroups) || task.name;
}

/** Returns the product whose icon is shown if the first device is unknown. Undefined for tasks that do nothing. */
function getDefaultProduct({ lampTask, vacuumCleanerTask, airPuvraTask }: ScheduleTask): string | undefined {
  if (lampTask) return ProductIds.E27;
  if (vacuumCleanerTask) return ProductIds.ZR2;
  return airPuvraTask && ProductIds.AIR_PUVRA;
}
