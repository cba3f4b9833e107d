/*
 * Fills the left half of an air purifier's header, starting with the name, which other products
 * show above both halves. The device type then decides what follows: the power button for the
 * purifier's light, or else the air quality with the room, the fine dust and the remaining filter
 * life. The measured values come from hooks that take the device's id, whereas the filter's expiry
 * date is part of the device record.
 */
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { isAway } from '#/communication/connections/connection';
import { getAirQualityColor } from '#/control/appliances/getAirQualityColor';
import { AIR_PUVRA_FILTER_TYPE_TRAIT_ID } from '#/control/appliances/purifierTraits';
import { useAirPuvraConnectionState } from '#/control/appliances/useAirPuvraConnectionState';
import { StatusControl, WifiIconPosition } from '#/control/status/StatusControl';
import { useDeviceStateSelector } from '#/control/useDeviceState';
import { getPercentageRemaining } from '#/core/numbers';
import { getDaysRemaining } from '#/core/time';
import { DeviceTypes } from '#/devices/products/deviceTypes';
import { AirQualityIcon, FilterIcon } from '#/icons';
import { Label } from '#/ui/Label';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { ibmWeights } from '#/ui/theme/typography';
import type { HeaderElementProps } from './headerElement';
import { Name } from './Name';

/** Shows the air quality that a purifier measures, or the power button of its light. */
export function LeftElementAirCleaner(props: HeaderElementProps) {
  // The type may be left out, as in the test of the header. The air quality is shown then.
  const { device, deviceConfig, connectionStatus, deviceType } = props;
  const [styles] = useTheme(sheet);
  return (
    <>
      <Name entity={device} style={styles.name} />
      {deviceType === DeviceTypes.LIGHT ? (
        <StatusControl
          localDeviceId={device.localDeviceId}
          productId={deviceConfig.productId}
          connectionStatus={connectionStatus}
          wifiIconPosition={WifiIconPosition.RIGHT}
          deviceType={DeviceTypes.LIGHT}
        />
      ) : (
        <AirQuality {...props} />
      )}
    </>
  );
}

/** If the purifier is out of reach, the last report is outdated, so the connection status is shown instead. */
function AirQuality({ device, deviceConfig, connectionStatus, roomName }: HeaderElementProps) {
  const { t } = useTranslation();
  const [styles, { text }] = useTheme(sheet);
  const { localDeviceId, filterInfo } = device;
  // The number can be undefined. It is compared with undefined below, not tested for truthiness,
  // so that clean air still shows "0 µg/m3".
  const { airQuality, airQualityNumber, filterRemovalStatus } = useAirPuvraConnectionState(localDeviceId);
  // Without a filter type in the device's state, the percentage is hidden, because it would
  // describe a filter that the device hasn't reported.
  const hasFilter = Boolean(useDeviceStateSelector(localDeviceId, AIR_PUVRA_FILTER_TYPE_TRAIT_ID));
  // A set removal status gives 0% at once, even if the expiry date is still far away. Otherwise,
  // the percentage follows from the days until that date. The record may lack filterInfo, hence
  // the optional access.
  const filterLeft = filterRemovalStatus
    ? 0
    : getPercentageRemaining(getDaysRemaining(filterInfo?.validUntil));
  // Decides about the measured values: the coloured dot, the level and the fine dust. The room and
  // the filter don't depend on it, since they remain true without a connection. A purifier in the
  // bedroom that is out of reach thus shows the status control, "Bedroom" and its filter
  // percentage.
  const isInReach = !isAway(connectionStatus);
  return (
    <>
      <View style={styles.row}>
        {isInReach ? (
          <View style={styles.dotBox}>
            <View style={[styles.dot, { backgroundColor: getAirQualityColor(airQuality) }]} />
          </View>
        ) : (
          <StatusControl
            localDeviceId={localDeviceId}
            productId={deviceConfig.productId}
            connectionStatus={connectionStatus}
          />
        )}
        <View style={styles.texts}>
          {isInReach && (
            <Label text={t(`air_puvra:air_quality_level_v1:${airQuality}`)} style={styles.level} />
          )}
          {roomName && <Label secondary text={roomName} numberOfLines={1} />}
        </View>
      </View>
      <View style={[styles.row, styles.readings]}>
        {isInReach && airQualityNumber !== undefined && (
          <Reading icon={<AirQualityIcon iconColor={text} />} text={`${airQualityNumber} µg/m3`} />
        )}
        {hasFilter && <Reading icon={<FilterIcon iconColor={text} />} text={`${filterLeft}%`} />}
      </View>
    </>
  );
}

/**
 * Keeps an icon and its value in a row of their own. If the readings don't fit side by side, the
 * line breaks between two readings, not between an icon and its number.
 */
function Reading({ icon, text }: { icon: ReactNode; text: string }) {
  const [styles] = useTheme(sheet);
  return (
    <View style={styles.row}>
      {icon}
      <Label small text={text} style={styles.bold} />
    </View>
  );
}

/**
 * The dot of 12 is centred in a box of 24, which leaves 6 on each side, and a radius of half its
 * width makes it round. The readings combine two styles: columnGap widens the space between
 * neighbours, while wrapped lines keep the smaller gap of the row. The texts may shrink, so that a
 * long room name is cut off instead of leaving the column.
 */
const sheet = createThemedStyles(({ size }) => ({
  /** Limits the field to the width of the column. Otherwise, it would overlap the picture next to it. */
  name: { alignSelf: 'stretch' },
  row: { flexDirection: 'row', alignItems: 'center', gap: size.s },
  readings: { flexWrap: 'wrap', columnGap: size.l },
  dotBox: { width: 24, height: 24, alignItems: 'center', justifyContent: 'center' },
  dot: { width: 12, height: 12, borderRadius: 6 },
  texts: { flexShrink: 1 },
  level: { lineHeight: 18 },
  bold: ibmWeights.bold,
}));
