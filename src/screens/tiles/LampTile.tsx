import { memo } from 'react';
import { useSelector } from 'react-redux';
import { ConnectionStatus } from '#/communication/connections/connection';
import { useDeviceConnectionStatus } from '#/communication/connections/connectionReaders';
import { BrightnessControl } from '#/control/lamps/BrightnessControl';
import { useLampColor } from '#/control/lamps/useLampColor';
import { rgbToHex } from '#/core/colors/colorTexts';
import { logger } from '#/core/logging/logger';
import { type DeviceRecord, getDeviceFieldByKey } from '#/devices/devicesSlice';
import { DevicePowerStatus, DeviceTypes } from '#/devices/products/deviceTypes';
import { getLightPowerTraitId } from '#/devices/products/traitIds';
import { useUpdateRequire } from '#/firmware/updateQueueStore';
import { Bulb, BulbNoConnection, BulbUpdate } from '#/icons';
import { RoutineDebugView } from '#/screens/debug/RoutineDebugView';
import { defaultStyleSheetFactory, useTheme } from '#/ui/theme/createThemedStyles';
import { DeviceStatusIcon } from './DeviceStatusIcon';
import { RERENDER_TILE_TAG, TileFrame, type TileProps, TileStrip } from './TileFrame';
import { usePower } from './usePower';

export interface DeviceTileProps extends TileProps {
  entity: DeviceRecord;
}

export const LampTile = memo(function LampTile({ entity, ...frame }: DeviceTileProps) {
  const { localDeviceId, productId, name = '' } = entity;
  logger.logGreen(RERENDER_TILE_TAG, name);
  return (
    <TileFrame
      {...frame}
      name={name}
      picture={<LampTileLeftIcon localDeviceId={localDeviceId} />}
      // For an air purifier, this tile controls the light, not the fan.
      control={
        <DeviceStatusIcon
          localDeviceId={localDeviceId}
          productId={productId}
          deviceType={DeviceTypes.LIGHT}
        />
      }
      strip={
        <TileStrip>
          <BrightnessControl localDeviceId={localDeviceId} productId={productId} isOnTileEdge />
        </TileStrip>
      }
    >
      <RoutineDebugView localDeviceId={localDeviceId} />
    </TileFrame>
  );
});

export function LampTileLeftIcon({ localDeviceId }: { localDeviceId: string }) {
  const [, { text, disabled }] = useTheme(defaultStyleSheetFactory);
  const productId = useSelector(getDeviceFieldByKey(localDeviceId, 'productId'));
  const isUpdateWaiting = useUpdateRequire(localDeviceId);
  const connectionStatus = useDeviceConnectionStatus(localDeviceId);
  const color = rgbToHex(useLampColor(localDeviceId));
  const power = usePower(localDeviceId, getLightPowerTraitId(productId));

  if (connectionStatus !== ConnectionStatus.connected) {
    return <BulbNoConnection productId={productId} iconColor={disabled} />;
  }
  const Icon = power !== undefined && isUpdateWaiting ? BulbUpdate : Bulb;
  return (
    <Icon
      productId={productId}
      iconColor={text}
      selectedColor={power === DevicePowerStatus.ON ? color : undefined}
    />
  );
}
