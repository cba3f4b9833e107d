import { type NavigationProp, StackActions, useNavigation } from '@react-navigation/native';
import { type ReactNode, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { z } from 'zod';
import { useRemovedDevices } from '#/control/useRemovedDevices';
import type { AppScreens } from '#/core/navigation/navigation';
import { type DeviceRef, holdsDevice, toDeviceRef } from '#/devices/deviceRef';
import type { DeviceRecord } from '#/devices/devicesSlice';
import { announceOutcome } from '#/ui/announceOutcome';
import { AppForm } from '#/ui/forms/AppForm';
import { AppFormInput } from '#/ui/forms/AppFormInput';
import { AppSubmitButton } from '#/ui/forms/AppSubmitButton';
import { useFormContext } from '#/ui/forms/formContext';
import { Header } from '#/ui/Header';
import { actionHeader } from '#/ui/layouts/headerConfig';
import { ModalLayout } from '#/ui/layouts/ModalLayout';
import { preDefinedScreenBehaviorCombinations } from '#/ui/layouts/screenBehavior';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { useLandscapeLayoutForTexts } from '#/ui/useLandscapeLayout';
import { DeviceSelection } from './DeviceSelection';

/** The fields that rooms and groups have in common. The devices are in the order in which the user ticked them. */
export interface NamedMembers {
  name: string;
  devices: DeviceRef[];
}

/** Translation keys of the form's texts. */
export interface MembersFormTexts {
  overline: string;
  headline: string;
  name: string;
  placeholder: string;
  devices: string;
  /** Explains why devices aren't listed. Missing if that is obvious. */
  hiddenDevicesHint?: string;
}

interface FieldsProps {
  texts: MembersFormTexts;
  /** Shown between the heading and the name. */
  icon?: ReactNode;
  /** Whether a device can be added to the selected devices. */
  isOffered(device: DeviceRecord, ticked: readonly DeviceRef[]): boolean;
  /** Whether the keyboard's Done key also saves the form. */
  submitOnEnter?: boolean;
}

interface MembersFormProps extends FieldsProps {
  initialValues?: NamedMembers;
  minDevices?: number;
  /** Called when the user saves, but only for the first press. The form then closes automatically. */
  onSave(values: NamedMembers): void;
}

const emptyValues: NamedMembers = { name: '', devices: [] };
const mergeRules = { entries: ['devices'] };

/** The form for the name and devices of a room or group. After saving, it returns to the main tabs. */
export function MembersForm(props: MembersFormProps) {
  const { initialValues = emptyValues, minDevices = 0, onSave, ...fields } = props;
  const { t } = useTranslation();
  const navigation = useNavigation<NavigationProp<AppScreens>>();
  const schema = useMemo(() => {
    const missing = t('device_group:edit:enter_name');
    const devices = z.array(z.custom<DeviceRef>()).min(minDevices);
    return z.object({ name: z.string(missing).trim().min(1, missing), devices });
  }, [t, minDevices]);

  return (
    <AppForm<{ name: string; devices: DeviceRef[] }>
      initialValues={{ name: initialValues.name, devices: initialValues.devices }}
      mergeRules={mergeRules}
      validationSchema={schema}
      validateOnMount
      onSubmit={(values) => {
        if (!navigation.isFocused()) return; // a second press while the form is closing
        onSave(values);
        announceOutcome('saved');
        navigation.dispatch(StackActions.popToTop());
      }}
    >
      <Fields {...fields} />
    </AppForm>
  );
}

function Fields({ texts, icon, isOffered, submitOnEnter }: FieldsProps) {
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  const isShortScreen = useLandscapeLayoutForTexts();
  const { values, setFieldValue } = useFormContext();
  const ticked = values.devices as DeviceRef[];
  const headerConfig = useMemo(
    () => actionHeader('close', <AppSubmitButton size="s" disableWhenInvalid text={t('common:save')} />),
    [t],
  );

  const withoutDevice = (id: string) => ticked.filter(({ localDeviceId }) => localDeviceId !== id);
  useRemovedDevices(
    ticked.map(({ localDeviceId }) => localDeviceId),
    (id) => setFieldValue('devices', withoutDevice(id)),
  );

  const toggle = (device: DeviceRecord) => {
    const others = withoutDevice(device.localDeviceId);
    const isTicked = holdsDevice({ devices: ticked }, device.localDeviceId);
    setFieldValue('devices', isTicked ? others : [...others, toDeviceRef(device)]);
  };

  return (
    <ModalLayout
      withFormContext
      headerConfig={headerConfig}
      screenBehavior={preDefinedScreenBehaviorCombinations.inputWithKeyboardDismiss}
      // On short screens, the whole form scrolls, because the list of devices alone would have too little space.
      contentStyle={!isShortScreen && styles.fitting}
    >
      <Header overline={t(texts.overline)} headline={t(texts.headline)} />
      {icon}
      <AppFormInput
        name="name"
        label={t(texts.name)}
        placeholder={t(texts.placeholder)}
        returnKeyType="done"
        submitOnEnter={submitOnEnter}
        style={styles.name}
      />
      <DeviceSelection
        label={t(texts.devices)}
        selectedDevices={ticked}
        hiddenDevicesHint={texts.hiddenDevicesHint && t(texts.hiddenDevicesHint)}
        deviceFilterFn={(device) => isOffered(device, ticked)}
        onSelect={toggle}
      />
    </ModalLayout>
  );
}

const sheet = createThemedStyles(({ size }) => ({
  fitting: { flex: 1 },
  name: { marginBottom: size.xl },
}));
