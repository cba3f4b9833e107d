import { useTranslation } from 'react-i18next';
import { useSelector } from 'react-redux';
import { ProductIds } from '#/core/productIds';
import { getDeviceFieldByKey } from '#/devices/devicesSlice';
import { getEffects } from '#/devices/effects/effectsSlice';
import type { ScheduleTask } from '#/devices/schedules/scheduleTask';
import { ProductIcon } from '#/ui/ProductIcon';
import { describeTask } from './describeTask';
import { RemovableItem } from './RemovableItem';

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
  const usualProduct = getUsualProduct(task);
  return (
    <RemovableItem
      name={task.name}
      summary={describeTask(task, effects, t)}
      icon={usualProduct && <ProductIcon productId={productId ?? usualProduct} />}
      onPress={onPress}
      onRemove={handleRemoveTask}
    />
  );
}

/** What the task is drawn as when its first device has gone; none for one that does nothing. */
function getUsualProduct({ lampTask, vacuumCleanerTask, airPuvraTask }: ScheduleTask): string | undefined {
  if (lampTask) return ProductIds.E27;
  if (vacuumCleanerTask) return ProductIds.ZR2;
  return airPuvraTask && ProductIds.AIR_PUVRA;
}
