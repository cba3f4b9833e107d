import { memo } from 'react';
import { useTranslation } from 'react-i18next';
import { ConnectionStatus, isAway } from '#/communication/connections/connection';
import { useDeviceConnectionStatus } from '#/communication/connections/connectionReaders';
import { AirPuvraModeSelection } from '#/control/appliances/AirPuvraModeSelection';
import { getAirQualityColor } from '#/control/appliances/getAirQualityColor';
import { useAirPuvraConnectionState } from '#/control/appliances/useAirPuvraConnectionState';
import { useDeviceStateSelector } from '#/control/useDeviceState';
import { logger } from '#/core/logging/logger';
import { DevicePowerStatus } from '#/devices/products/deviceTypes';
import { StatusTraitId } from '#/devices/products/traitIds';
import { useUpdateRequire } from '#/firmware/updateQueueStore';
import { AirPuvraConnected, AirPuvraConnectedUpdate, AirPuvraLedNoConnection } from '#/icons';
import { Label } from '#/ui/Label';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { RoutineDebugView } from '../debug/RoutineDebugView';
import { DeviceStatusIcon } from './DeviceStatusIcon';
import type { DeviceTileProps } from './LampTile';
import { RERENDER_TILE_TAG, TileFrame } from './TileFrame';

export const AirPuvraTile = memo(function AirPuvraTile({ entity, ...frame }: DeviceTileProps) {
  const { localDeviceId, productId, name = '' } = entity;
  logger.logGreen(RERENDER_TILE_TAG, 'AirPuvraTile', name);
  return (
    <TileFrame
      {...frame}
      name={name}
      picture={<AirPuvraTileLeftIcon localDeviceId={localDeviceId} />}
      control={<DeviceStatusIcon localDeviceId={localDeviceId} productId={productId} />}
      strip={<AirPuvraModeSelection localDeviceId={localDeviceId} />}
    >
      <AirPuvraAirQualityIndicator localDeviceId={localDeviceId} />
      <RoutineDebugView localDeviceId={localDeviceId} />
    </TileFrame>
  );
});

/** While the purifier is on, the icon's ring has the colour of the air quality. */
export function AirPuvraTileLeftIcon({ localDeviceId }: { localDeviceId: string }) {
  const [, { text, disabled }] = useTheme(sheet);
  const isUpdateWaiting = useUpdateRequire(localDeviceId);
  const connectionStatus = useDeviceConnectionStatus(localDeviceId);
  const { airQuality } = useAirPuvraConnectionState(localDeviceId);
  const power = useDeviceStateSelector(localDeviceId, StatusTraitId);

  if (isAway(connectionStatus)) return <AirPuvraLedNoConnection iconColor={disabled} />;
  const isOn = power === DevicePowerStatus.ON;
  if (connectionStatus !== ConnectionStatus.connected || (!isOn && power !== DevicePowerStatus.OFF)) {
    return <AirPuvraConnected textColor={text} />;
  }
  const Icon = isUpdateWaiting ? AirPuvraConnectedUpdate : AirPuvraConnected;
  return <Icon textColor={text} selectedColor={isOn ? getAirQualityColor(airQuality) : undefined} />;
}

/** The line is empty if the air quality is unknown, and missing while the purifier is out of reach. */
export function AirPuvraAirQualityIndicator({ localDeviceId }: { localDeviceId: string }) {
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  const { airQuality } = useAirPuvraConnectionState(localDeviceId);
  if (isAway(useDeviceConnectionStatus(localDeviceId))) return null;
  return (
    <Label
      subLabel
      numberOfLines={1}
      text={t(`air_puvra:air_quality_level_v1:${airQuality}`)}
      style={styles.airQuality}
    />
  );
}

const sheet = createThemedStyles(() => ({ airQuality: { minHeight: 16 } }));
