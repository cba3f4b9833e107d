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

/** A task in the list of its routine or timer. */
export function TaskItem({ task, onPress, handleRemoveTask }: TaskItemProps) {
  const { t } = useTranslation();
  const effects = useSelector(getEffects);
  const productId = useSelector(getDeviceFieldByKey(task.devices[0] ?? '', 'productId'));
  const name = useSelector((state: StoreState) => composeName(task, state));
  const usualProduct = getUsualProduct(task);
  return (
    <RemovableItem
      name={name}
      summary={describeTask(task, effects, t)}
      icon={usualProduct && <ProductIcon productId={productId ?? usualProduct} />}
      onPress={onPress}
      onRemove={handleRemoveTask}
    />
  );
}

/** As its editor calls it, by the names of today. The stored one is left to a task whose devices this phone doesn't know. */
function composeName(task: ScheduleTask, state: StoreState): string {
  const choice = generateEntityInitialState(TaskEditLocation.EDIT_TASK, readHome(state), { task });
  return joinNames(choice.selectedDevices, choice.selectedRooms, choice.selectedDeviceGroups) || task.name;
}

/** What the task is drawn as when its first device has gone; none for one that does nothing. */
function getUsualProduct({ lampTask, vacuumCleanerTask, airPuvraTask }: ScheduleTask): string | undefined {
  if (lampTask) return ProductIds.E27;
  if (vacuumCleanerTask) return ProductIds.ZR2;
  return airPuvraTask && ProductIds.AIR_PUVRA;
}
