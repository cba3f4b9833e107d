import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { useSelector } from 'react-redux';
import { useShallow } from 'zustand/react/shallow';
import { useConnectionStore } from '#/communication/connections/connectionStore';
import { isConnected } from '#/communication/connections/findLink';
import { ownEntry } from '#/core/ownEntry';
import { type DeviceRecord, getDevices } from '#/devices/devicesSlice';
import { DeviceTypes } from '#/devices/products/deviceTypes';
import { getDeviceTypeId } from '#/devices/products/productConfigs/localConfigs';
import { AirPuvraConnected, Bulb, VacuumIcon } from '#/icons';
import { readFontScale } from '#/platform/fontScale';
import { Button } from '#/ui/Button';
import type { ListItemProps } from '#/ui/ListItem';
import { RowCard } from '#/ui/RowCard';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { isWaiting, type QueueItem, useQueueAsList } from '../updateQueueStore';
import { CircularDownloadToggle } from './CircularDownloadToggle';
import { runUpdates } from './runUpdates';
import { EspOrW600UpdateStateInfo, McuUpdateStateInfo } from './UpdateStateInfo';
import { isUpdating } from './useCheckForUpdates';

/**
 * The smallest width of the button's title, in pixels. Pressing "Update All" selects all devices, which changes the
 * title to the longer "Update Selected". The button must not grow while it is being pressed.
 */
const MIN_TITLE_WIDTH = 125;

export function UpdateList() {
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  const devices = useSelector(getDevices);
  const rows = useQueueAsList().flatMap((item) => {
    const device = ownEntry(devices, item.localDeviceId);
    return device ? [{ item, device }] : [];
  });
  const reachable = useConnectionStore(
    useShallow(() =>
      rows.map(({ item }) => item).filter((item) => isWaiting(item) && isConnected(item.localDeviceId)),
    ),
  );
  if (rows.length === 0) return null;
  return (
    <View style={styles.list}>
      <RowCard rows={rows.map(({ item, device }) => describeRow(item, device))} />
      <Button
        outline
        text={t(reachable.some((item) => item.isSelected) ? 'update:selected' : 'update:all')}
        titleStyle={{ minWidth: MIN_TITLE_WIDTH * readFontScale() }}
        loading={rows.some(({ device }) => isUpdating(device))}
        disabled={reachable.length === 0}
        onPress={() => void runUpdates()}
      />
    </View>
  );
}

const describeRow = ({ localDeviceId, updates }: QueueItem, device: DeviceRecord): ListItemProps => ({
  label: device.name,
  hint: localDeviceId,
  icon: <DeviceIcon {...device} />,
  middleElement: updates.map((update) => {
    const Info = update.updateTarget === 'mcu' ? McuUpdateStateInfo : EspOrW600UpdateStateInfo;
    return <Info key={update.updateTarget} update={update} device={device} />;
  }),
  rightElement: <CircularDownloadToggle id={localDeviceId} />,
});

function DeviceIcon({ productId }: DeviceRecord) {
  const [, { text }] = useTheme(sheet);
  switch (getDeviceTypeId(productId)) {
    case DeviceTypes.ZR2:
      return <VacuumIcon iconColor={text} />;
    case DeviceTypes.PQ3:
      return <AirPuvraConnected textColor={text} />;
    default:
      return <Bulb productId={productId} iconColor={text} />;
  }
}

const sheet = createThemedStyles(({ size }) => ({ list: { gap: size.xl } }));
