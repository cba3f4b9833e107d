import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { useSelector } from 'react-redux';
import { removeFromActions, removeFromTriggers } from '#/control/removeDevice';
import { useRemovedDevices } from '#/control/useRemovedDevices';
import { numberName } from '#/core/duplicateNames';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { getState } from '#/core/store/storeAccess';
import { getDeviceList } from '#/devices/devicesSlice';
import type { Automation, AutomationDevices } from '#/devices/schedules/automation';
import { getAutomations } from '#/devices/schedules/automationsSlice';
import { Box } from '#/ui/Box';
import { Button } from '#/ui/Button';
import { Header } from '#/ui/Header';
import { Input } from '#/ui/Input';
import { Label } from '#/ui/Label';
import { Link } from '#/ui/Link';
import { ModalLayout } from '#/ui/layouts/ModalLayout';
import { useRemovalHeader } from '#/ui/layouts/useRemovalHeader';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { ActionItem, TriggerItem } from './PartItems';
import { useParts } from './useParts';

export type AutomationDraft = Omit<Automation, 'id'>;

interface AutomationFormViewProps {
  initialValues?: Automation;
  onSave(automation: AutomationDraft): void;
  /** Missing for a new automation. */
  onRemove?(): void;
  headline: string;
  isSaving: boolean;
}

export function AutomationFormView(props: AutomationFormViewProps) {
  const { initialValues, onSave, onRemove, headline, isSaving } = props;
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  const [name, setName] = useState(initialValues?.name ?? '');
  const triggers = useParts(initialValues?.triggers);
  const actions = useParts(initialValues?.actions);
  useRemovedDevices([...idsOf(triggers.list.map(({ device }) => device)), ...idsOf(actions.list)], (id) => {
    const canFire = ({ device }: Automation['triggers'][number]) => device?.entityInfo.length !== 0;
    triggers.setList(removeFromTriggers(triggers.list, id).filter(canFire));
    actions.setList(removeFromActions(actions.list, id));
  });

  const getDefaultName = () => {
    const automations = getAutomations(getState());
    return numberName(automations, t('automation:title'), automations.length + 1);
  };
  const save = () =>
    onSave({
      name: name || getDefaultName(),
      isEnabled: initialValues?.isEnabled ?? true,
      triggers: triggers.list,
      actions: actions.list,
      conditions: initialValues?.conditions ?? [],
      ...(actions.list.some(({ audio }) => audio?.natureSound) && { soundEnabled: true }),
    });

  return (
    <ModalLayout
      headerConfig={useRemovalHeader({
        onRemove: onRemove,
        title: name,
        question: t('automation:confirm_text'),
      })}
      screenBehavior={{ type: 'scroll' }}
    >
      <Header overline={t('automation:title')} headline={headline} />
      <View style={styles.form}>
        <Input
          label={t('routine:name_input_label')}
          placeholder={t('automation:name_input_placeholder')}
          returnKeyType="next"
          value={name}
          onChangeText={setName}
        />
        <Triggers {...triggers} />
        <Actions {...actions} />
        <Button
          text={t('automation:save_automation')}
          loading={isSaving}
          disabled={triggers.list.length === 0 || actions.list.length === 0}
          onPress={save}
        />
      </View>
    </ModalLayout>
  );
}

const idsOf = (parts: readonly (AutomationDevices | undefined)[]): string[] =>
  parts.flatMap((part) => part?.entityInfo.map(({ localDeviceId }) => localDeviceId) ?? []);

function Triggers({
  list,
  add,
  replace,
  remove,
}: ReturnType<typeof useParts<Automation['triggers'][number]>>) {
  const { t } = useTranslation();
  const getDevicesOfOthers = (own?: (typeof list)[number]) =>
    idsOf(list.filter((trigger) => trigger !== own).map(({ device }) => device));
  return (
    <Parts title={t('automation:triggers:title')} emptyText={t('automation:triggers:empty_list')}>
      {list.map((trigger, index) => (
        <TriggerItem
          key={`${index} of ${list.length}`}
          trigger={trigger}
          handleRemoveTrigger={() => remove(trigger)}
          onPress={() =>
            navigate(ModalRoute.EDIT_TRIGGER, {
              trigger,
              triggers: list,
              handleSubmitTrigger: replace(trigger),
              handleRemoveTrigger: () => remove(trigger),
              alreadyTriggeredDevices: getDevicesOfOthers(trigger),
            })
          }
        />
      ))}
      <Link
        text={t('automation:triggers:add_new_trigger')}
        onPress={() =>
          navigate(ModalRoute.EDIT_TRIGGER, {
            triggers: list,
            handleSubmitTrigger: add,
            alreadyTriggeredDevices: getDevicesOfOthers(),
          })
        }
      />
    </Parts>
  );
}

function Actions({ list, add, replace, remove }: ReturnType<typeof useParts<Automation['actions'][number]>>) {
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  const taken = idsOf(list);
  // Counts the devices that aren't used in any action yet. Subtracting the number of used devices from the total would
  // be wrong, because actions can contain devices that are no longer in the home.
  const available = useSelector(getDeviceList).filter(
    ({ localDeviceId }) => !taken.includes(localDeviceId),
  ).length;
  const getDevicesOfOthers = (own?: (typeof list)[number]) => idsOf(list.filter((action) => action !== own));
  return (
    <Parts title={t('automation:actions:title')} emptyText={t('automation:actions:empty_list')}>
      {list.map((action, index) => (
        <ActionItem
          key={`${index} of ${list.length}`}
          action={action}
          handleRemoveAction={() => remove(action)}
          onPress={() =>
            navigate(ModalRoute.EDIT_ACTION, {
              action,
              handleSubmitAction: replace(action),
              handleRemoveAction: () => remove(action),
              alreadyActionedDevices: getDevicesOfOthers(action),
            })
          }
        />
      ))}
      <Label small text={`${t('tasks:available_devices')}: ${available}`} style={styles.available} />
      {available > 0 && (
        <Link
          text={t('automation:actions:add_new_action')}
          onPress={() =>
            navigate(ModalRoute.EDIT_ACTION, {
              actions: list,
              handleSubmitAction: add,
              alreadyActionedDevices: getDevicesOfOthers(),
            })
          }
        />
      )}
    </Parts>
  );
}

interface PartsProps {
  title: string;
  emptyText: string;
  /** The list of rows, which may be empty, followed by the elements below it. */
  children: [rows: ReactNode[], ...more: ReactNode[]];
}

function Parts({ title, emptyText, children: [rows, ...more] }: PartsProps) {
  const [styles] = useTheme(sheet);
  return (
    <View style={styles.parts}>
      <Label secondary text={title} />
      <Box style={styles.card}>
        {rows.length > 0 ? <View>{rows}</View> : <Label small text={emptyText} style={styles.empty} />}
        <View style={styles.more}>{more}</View>
      </Box>
    </View>
  );
}

const sheet = createThemedStyles(({ quiet, size }) => ({
  form: { gap: size.xl, paddingBottom: size.l },
  parts: { gap: size.m },
  card: { flexDirection: 'column', padding: 0, overflow: 'hidden' },
  empty: { padding: size.l, textAlign: 'center', color: quiet },
  more: { alignItems: 'center', gap: size.m, padding: size.l, paddingTop: size.s },
  available: { textAlign: 'center' },
}));
