/*
 * Offers devices and groups as check items and hands the choice to the screen that opened this
 * one. Only the id of the target is kept as state; the target, and the devices and groups that
 * follow from it, are worked out from the store on each render. Nothing leaves the screen until
 * the user confirms, which calls the two functions from the route parameters and then goes back.
 */
import { type NavigationProp, type RouteProp, useNavigation, useRoute } from '@react-navigation/native';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useSelector } from 'react-redux';
import type { AppScreens } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { type DeviceGroup, getDeviceGroups } from '#/devices/deviceGroupsSlice';
import { holdsDevice } from '#/devices/deviceRef';
import { type DeviceRecord, getDeviceList, isDevice } from '#/devices/devicesSlice';
import { DeviceHub } from '#/icons';
import { useRemovalOfEmptyGroups } from '#/screens/selection/SelectDevicesScreen';
import { Button } from '#/ui/Button';
import { CheckItem } from '#/ui/CheckItem';
import { Header } from '#/ui/Header';
import { closeHeader } from '#/ui/layouts/headerConfig';
import { ModalLayout } from '#/ui/layouts/ModalLayout';
import { preDefinedScreenBehaviorCombinations } from '#/ui/layouts/screenBehavior';
import { Paragraph } from '#/ui/Paragraph';
import { ProductIcon } from '#/ui/ProductIcon';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';

/**
 * Merges into the interface of the navigation module, so that this screen's parameters are part of
 * the shared parameter types.
 */
declare module '#/core/navigation/navigation' {
  interface ScreenParams {
    [ModalRoute.SIRI_SELECT_DEVICES]: {
      handleSelectDevices(devices: DeviceRecord[]): void;
      handleSelectDeviceGroups(groups: DeviceGroup[]): void;
    };
  }
}

type Target = DeviceRecord | DeviceGroup;
const idOf = (target: Target) => (isDevice(target) ? target.localDeviceId : target.id);

/** Returns the selection for a target: a group and its devices, or a device and its groups without other members. */
function expand(target: Target | undefined, all: readonly DeviceRecord[], groups: readonly DeviceGroup[]) {
  if (!target) return { devices: [], groups: [] };
  if (!isDevice(target))
    return {
      devices: all.filter(({ localDeviceId }) => holdsDevice(target, localDeviceId)),
      groups: [target],
    };
  // The length check is needed because every() is true for an empty array. For lamp A and the
  // groups [A], [A, B] and [], only [A] is returned.
  const isOnlyMember = ({ devices }: DeviceGroup) =>
    devices.length > 0 && devices.every(({ localDeviceId }) => localDeviceId === target.localDeviceId);
  return { devices: [target], groups: groups.filter(isOnlyMember) };
}

/** Lets the user choose the target of a shortcut, which is a single device or group. */
export function SiriSelectDevicesScreen() {
  const { t } = useTranslation();
  const [styles, { text }] = useTheme(sheet);
  const navigation = useNavigation<NavigationProp<AppScreens>>();
  const { params } = useRoute<RouteProp<AppScreens, typeof ModalRoute.SIRI_SELECT_DEVICES>>();
  const devices = useSelector(getDeviceList);
  const groups = useSelector(getDeviceGroups);
  useRemovalOfEmptyGroups(groups);
  const [targetId, setTargetId] = useState<string>();
  // A changed device gets a new record but keeps its id, so the lookup keeps the selection valid.
  // If the target has left the store, the result is undefined and the rows can be chosen again.
  const target = [...groups, ...devices].find((item) => idOf(item) === targetId);
  const chosen = expand(target, devices, groups);

  const confirm = () => {
    // Keeps a second tap, while the screen is closing, from going back twice. Without a target,
    // both functions below receive an empty array.
    if (!navigation.isFocused()) return;
    params.handleSelectDevices(chosen.devices);
    params.handleSelectDeviceGroups(chosen.groups);
    navigation.goBack();
  };
  const rowOf = (item: Target) => ({
    label: item.name ?? '',
    disabled: target !== undefined && target !== item,
    // While something is chosen, only its own row is enabled, so a press there clears the choice.
    onPress: () => setTargetId(target ? undefined : idOf(item)),
    style: styles.row,
    labelStyle: styles.label,
  });

  // The check marks follow the expanded selection: choosing a group also marks its devices, and
  // choosing a device marks the groups that it alone fills. These additional rows are marked but
  // stay disabled.
  return (
    <ModalLayout headerConfig={closeHeader} screenBehavior={preDefinedScreenBehaviorCombinations.scroll}>
      <Header
        center
        overline={t('siri:siri_shortcuts')}
        headline={t('device_selection:headline')}
        paragraph={t('device_selection:paragraph')}
      />
      <Paragraph text={t('device:title')} />
      {groups
        .filter((group) => group.devices.length > 0)
        .map((group) => (
          <CheckItem
            key={group.id}
            {...rowOf(group)}
            value={chosen.groups.includes(group)}
            leftElement={<DeviceHub size={32} iconColor={text} />}
          />
        ))}
      {devices.map((device) => (
        <CheckItem
          key={device.localDeviceId}
          {...rowOf(device)}
          value={chosen.devices.includes(device)}
          leftElement={<ProductIcon productId={device.productId} />}
        />
      ))}
      <Button text={t('common:select')} onPress={confirm} style={styles.confirm} />
    </ModalLayout>
  );
}

const sheet = createThemedStyles(({ size }) => ({
  row: { paddingHorizontal: 16, marginVertical: size.s },
  label: { marginLeft: size.l },
  confirm: { marginVertical: size.l },
}));
