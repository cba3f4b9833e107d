import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { useSelector } from 'react-redux';
import { useConfigColorsAndTemperatures } from '#/control/lamps/useConfigColorsAndTemperatures';
import { ProductIds } from '#/core/productIds';
import { getEffects } from '#/devices/effects/effectsSlice';
import { DeviceTypes } from '#/devices/products/deviceTypes';
import type {
  AutomationAction,
  AutomationCondition,
  AutomationDevices,
  AutomationTrigger,
} from '#/devices/schedules/automation';
import { useLocalText } from '#/i18n/useLocalText';
import { ActionButton, TaskIconRoutine, TaskIconSun } from '#/icons';
import { ProductIcon } from '#/ui/ProductIcon';
import { defaultStyleSheetFactory, useTheme } from '#/ui/theme/createThemedStyles';
import { RemovableItem } from '../RemovableItem';
import { type DescriptionData, describeAction, describeCondition, describeTrigger } from './describeParts';

interface ActionItemProps {
  action: AutomationAction;
  onPress(): void;
  handleRemoveAction(): void;
}

export function ActionItem({ action, onPress, handleRemoveAction }: ActionItemProps) {
  const { t } = useTranslation();
  return (
    <RemovableItem
      name={action.name || t('automation:actions:action_control_label')}
      summary={describeAction(action, useDescriptionData())}
      icon={action.audio?.natureSound ? <ActionButton size={32} /> : <DevicesIcon devices={action} />}
      hint={t('automation:actions:action_control_label')}
      onPress={onPress}
      onRemove={handleRemoveAction}
    />
  );
}

interface TriggerItemProps {
  trigger: AutomationTrigger;
  onPress(): void;
  handleRemoveTrigger(): void;
}

export function TriggerItem({ trigger, onPress, handleRemoveTrigger }: TriggerItemProps) {
  const { t } = useTranslation();
  return (
    <RemovableItem
      name={trigger.name}
      summary={describeTrigger(trigger, useDescriptionData())}
      icon={<CriterionIcon criterion={trigger} />}
      hint={t('automation:triggers:trigger_control_label')}
      onPress={onPress}
      onRemove={handleRemoveTrigger}
    />
  );
}

interface ConditionItemProps {
  condition: AutomationCondition;
  onPress(): void;
  handleRemoveCondition(): void;
}

export function ConditionItem({ condition, onPress, handleRemoveCondition }: ConditionItemProps) {
  const { t } = useTranslation();
  return (
    <RemovableItem
      name={condition.name}
      summary={describeCondition(condition, useDescriptionData())}
      icon={<CriterionIcon criterion={condition} />}
      hint={t('automation:conditions:condition_control_label')}
      onPress={onPress}
      onRemove={handleRemoveCondition}
    />
  );
}

function useDescriptionData(): DescriptionData {
  const { t } = useTranslation();
  return {
    ...useConfigColorsAndTemperatures(),
    effects: useSelector(getEffects),
    localText: useLocalText(),
    t,
  };
}

function CriterionIcon({
  criterion: { sun, timer, device },
}: {
  criterion: AutomationTrigger | AutomationCondition;
}) {
  const [, { text, primary }] = useTheme(defaultStyleSheetFactory);
  if (sun) return <TaskIconSun size={32} />;
  if (timer) return <TaskIconRoutine size={32} textColor={text} primaryColor={primary} />;
  return device ? <DevicesIcon devices={device} /> : null;
}

/** Shows the icon of the first device, since all devices of a trigger, condition or action are of the same type. */
function DevicesIcon({ devices: { entityInfo, service } }: { devices: AutomationDevices }): ReactNode {
  const first = entityInfo[0]?.productId;
  const defaultProducts: Record<string, string> = {
    [DeviceTypes.ZR2]: ProductIds.ZR2,
    [DeviceTypes.PQ3]: ProductIds.AIR_PUVRA,
  };
  return <ProductIcon productId={first ?? defaultProducts[service?.deviceType ?? ''] ?? ProductIds.E27} />;
}
