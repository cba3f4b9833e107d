import { useTranslation } from 'react-i18next';
import { useSelector } from 'react-redux';
import { ProductIds } from '#/core/productIds';
import { getDeviceFieldByKey } from '#/devices/devicesSlice';
import { getEffects } from '#/devices/effects/effectsSlice';
import type { ScheduleTask } from '#/devices/schedules/scheduleTask';
import { PaperBin } from '#/icons';
import { ListItem } from '#/ui/ListItem';
import { ProductIcon } from '#/ui/ProductIcon';
import { Swipeout } from '#/ui/Swipeout';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { describeTask } from './describeTask';

interface TaskItemProps {
  task: ScheduleTask;
  onPress(): void;
  handleRemoveTask(): void;
}

/** A task in the list of its routine or timer. */
export function TaskItem({ task, onPress, handleRemoveTask }: TaskItemProps) {
  const { t } = useTranslation();
  const [styles, { white }] = useTheme(sheet);
  const effects = useSelector(getEffects);
  const productId = useSelector(getDeviceFieldByKey(task.devices[0] ?? '', 'productId'));
  const usualProduct = getUsualProduct(task);
  return (
    <Swipeout
      rightButtons={[
        {
          label: `${t('common:remove')} ${task.name}`,
          onPress: handleRemoveTask,
          style: styles.remove,
          children: <PaperBin iconColor={white} />,
        },
      ]}
    >
      <ListItem
        label={task.name}
        subLabel={describeTask(task, effects, t)}
        subLabelNumberOfLines={1}
        subLabelStyle={styles.summary}
        hint={task.name}
        icon={usualProduct && <ProductIcon productId={productId ?? usualProduct} />}
        onPress={onPress}
      />
    </Swipeout>
  );
}

/** What the task is drawn as when its first device has gone; none for one that does nothing. */
function getUsualProduct({ lampTask, vacuumCleanerTask, airPuvraTask }: ScheduleTask): string | undefined {
  if (lampTask) return ProductIds.E27;
  if (vacuumCleanerTask) return ProductIds.ZR2;
  return airPuvraTask && ProductIds.AIR_PUVRA;
}

const sheet = createThemedStyles(({ red }) => ({
  remove: { backgroundColor: red },
  summary: { fontSize: 12, letterSpacing: 0, textTransform: 'none' },
}));
