import { memo } from 'react';
import { useTranslation } from 'react-i18next';
import { ConnectionStatus } from '#/communication/connections/connection';
import { useDeviceConnectionStatus } from '#/communication/connections/connectionReaders';
import { BatteryInfo } from '#/control/appliances/BatteryInfo';
import { useWorkingStatus } from '#/control/appliances/useWorkingStatus';
import { MODE_TRAIT_ID } from '#/control/appliances/vacuumModes';
import { useDeviceStateSetter } from '#/control/useDeviceState';
import { CleaningTraitId } from '#/devices/products/traitIds';
import { CleaningStatus, VacuumCleanerWorkingModes } from '#/devices/vacuum';
import { useUpdateRequire } from '#/firmware/updateQueueStore';
import {
  Dock,
  VacuumNoConnection,
  VacuumPause,
  VacuumPlay,
  VacuumUpdatePause,
  VacuumUpdatePlay,
} from '#/icons';
import { Label } from '#/ui/Label';
import { Swipeout } from '#/ui/Swipeout';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { RoutineDebugView } from '../debug/RoutineDebugView';
import { DeviceStatusIcon } from './DeviceStatusIcon';
import type { DeviceTileProps } from './LampTile';
import { TileFrame, TileInfoStrip } from './TileFrame';
import { usePower } from './usePower';

/** Swiping the tile to the left reveals a button that sends the vacuum to its dock. */
export function VacuumTile({ entity, ...frame }: DeviceTileProps) {
  const { localDeviceId, productId, name = '' } = entity;
  const { t } = useTranslation();
  const [styles, { button }] = useTheme(sheet);
  const setWorkingMode = useDeviceStateSetter<number>(localDeviceId, MODE_TRAIT_ID);
  const dock = {
    label: t('vacuum:commands:dock'),
    style: styles.dock,
    children: <Dock iconColor={button.text} />,
    onPress: () => void setWorkingMode(VacuumCleanerWorkingModes.CHARGE_GO),
  };
  return (
    <Swipeout rightButtons={[dock]}>
      <TileFrame
        {...frame}
        name={name}
        picture={<VacuumTileLeftIcon localDeviceId={localDeviceId} />}
        control={<DeviceStatusIcon localDeviceId={localDeviceId} productId={productId} />}
        strip={<VacuumTileBatteryInfo localDeviceId={localDeviceId} />}
      >
        <RoutineDebugView localDeviceId={localDeviceId} />
      </TileFrame>
    </Swipeout>
  );
}

export const VacuumTileLeftIcon = memo(function VacuumTileLeftIcon({
  localDeviceId,
}: {
  localDeviceId: string;
}) {
  const [, { text, primary, disabled }] = useTheme(sheet);
  const isUpdateWaiting = useUpdateRequire(localDeviceId);
  const connectionStatus = useDeviceConnectionStatus(localDeviceId);
  const cleaning = usePower(localDeviceId, CleaningTraitId);

  if (connectionStatus !== ConnectionStatus.connected) return <VacuumNoConnection iconColor={disabled} />;
  if (cleaning === CleaningStatus.ON) {
    return isUpdateWaiting ? (
      <VacuumUpdatePlay textColor={text} primaryColor={primary} />
    ) : (
      <VacuumPlay iconColor={text} primaryColor={primary} />
    );
  }
  return isUpdateWaiting ? <VacuumUpdatePause textColor={text} /> : <VacuumPause iconColor={text} />;
});

/** Shows the battery level and, while the vacuum is connected, what it is doing. */
export function VacuumTileBatteryInfo({ localDeviceId }: { localDeviceId: string }) {
  const connectionStatus = useDeviceConnectionStatus(localDeviceId);
  const [, statusText] = useWorkingStatus(localDeviceId);
  return (
    <TileInfoStrip>
      <BatteryInfo
        localDeviceId={localDeviceId}
        connectionStatus={connectionStatus}
        isApproximatelyTimeVisible={false}
      />
      {connectionStatus === ConnectionStatus.connected && <Label small text={statusText} />}
    </TileInfoStrip>
  );
}

const sheet = createThemedStyles(({ primary, size }) => ({
  // The button behind the tile. It is as high as the tile, and extends under the tile's rounded corners.
  dock: {
    marginBottom: 12,
    marginLeft: -20,
    alignItems: 'flex-end',
    paddingRight: size.l,
    backgroundColor: primary,
    borderTopRightRadius: size.borderRadius,
    borderBottomRightRadius: size.borderRadius,
  },
}));
