import { type NavigationProp, StackActions, useNavigation } from '@react-navigation/native';
import { type ReactNode, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { z } from 'zod';
import { useGoneDevices } from '#/control/useGoneDevices';
import type { AppScreens } from '#/core/navigation/navigation';
import { type DeviceRef, holdsDevice, toDeviceRef } from '#/devices/deviceRef';
import type { DeviceRecord } from '#/devices/devicesSlice';
import { AppForm } from '#/ui/forms/AppForm';
import { AppFormInput } from '#/ui/forms/AppFormInput';
import { AppSubmitButton } from '#/ui/forms/AppSubmitButton';
import { useFormContext } from '#/ui/forms/formContext';
import { Header } from '#/ui/Header';
import { actionHeader } from '#/ui/layouts/headerConfig';
import { ModalLayout } from '#/ui/layouts/ModalLayout';
import { preDefinedScreenBehaviorCombinations } from '#/ui/layouts/screenBehavior';
import { sayDone } from '#/ui/sayDone';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { useLowForTexts } from '#/ui/useLowScreen';
import { DeviceSelection } from './DeviceSelection';

/** What a room and a group have in common: a name, and devices in the order in which they were ticked. */
export interface NamedMembers {
  name: string;
  devices: DeviceRef[];
}

/** Keys of the form's texts. */
export interface MembersFormTexts {
  overline: string;
  headline: string;
  name: string;
  placeholder: string;
  devices: string;
  /** Says why devices are missing from the list, if it isn't plain. */
  leftOut?: string;
}

interface FieldsProps {
  texts: MembersFormTexts;
  /** Stands between the heading and the name. */
  icon?: ReactNode;
  /** Whether a device can join those that are ticked. */
  isOffered(device: DeviceRecord, ticked: readonly DeviceRef[]): boolean;
  /** The keyboard's done key saves too. */
  submitOnEnter?: boolean;
}

interface MembersFormProps extends FieldsProps {
  initialValues?: NamedMembers;
  /** How many devices it takes to save. */
  fewestDevices?: number;
  /** Called once; the form closes itself. */
  onSave(values: NamedMembers): void;
}

const nothing: NamedMembers = { name: '', devices: [] };
const parts = { entries: ['devices'] };

/** The form over the tabs in which a room or a group gets its name and its devices. */
export function MembersForm(props: MembersFormProps) {
  const { initialValues = nothing, fewestDevices = 0, onSave, ...fields } = props;
  const { t } = useTranslation();
  const navigation = useNavigation<NavigationProp<AppScreens>>();
  const schema = useMemo(() => {
    const missing = t('device_group:edit:enter_name');
    const devices = z.array(z.custom<DeviceRef>()).min(fewestDevices);
    return z.object({ name: z.string(missing).trim().min(1, missing), devices });
  }, [t, fewestDevices]);

  return (
    <AppForm<{ name: string; devices: DeviceRef[] }>
      initialValues={{ name: initialValues.name, devices: initialValues.devices }}
      parts={parts}
      validationSchema={schema}
      validateOnMount
      onSubmit={(values) => {
        if (!navigation.isFocused()) return; // a second press while the form slides away
        onSave(values);
        sayDone('saved');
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
  const isLow = useLowForTexts();
  const { values, setFieldValue } = useFormContext();
  const ticked = values.devices as DeviceRef[];
  const headerConfig = useMemo(
    () => actionHeader('close', <AppSubmitButton size="s" disableWhenInvalid text={t('common:save')} />),
    [t],
  );

  const withoutDevice = (id: string) => ticked.filter(({ localDeviceId }) => localDeviceId !== id);
  useGoneDevices(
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
      // Where nothing is left for the list of devices, the whole form scrolls.
      contentStyle={!isLow && styles.fitting}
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
        leftOutHint={texts.leftOut && t(texts.leftOut)}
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
