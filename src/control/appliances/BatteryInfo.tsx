/*
 * Shows the battery row of one device. The battery and working status from its connection are
 * turned into a reading, together with the given connection status and the time option.
 */
import type { ConnectionStatus } from '#/communication/connections/connection';
import { useConnectionState } from '#/communication/connections/connectionReaders';
import { BatteryRow, type BatteryRowStyle } from './BatteryRow';
import { readBattery } from './batteryReading';

interface BatteryInfoProps extends BatteryRowStyle {
  localDeviceId: string;
  connectionStatus?: ConnectionStatus;
  /** Whether to show the approximate remaining charging time. */
  isApproximatelyTimeVisible?: boolean;
}

export function BatteryInfo({
  localDeviceId,
  connectionStatus,
  isApproximatelyTimeVisible = true,
  ...style
}: BatteryInfoProps) {
  const battery = useConnectionState(localDeviceId, 'battery');
  const workingstatus = useConnectionState(localDeviceId, 'workingstatus');
  const reading = readBattery({ battery, workingstatus }, { connectionStatus, isApproximatelyTimeVisible });
  // The remaining props are passed on last, so they win over the reading.
  return <BatteryRow {...reading} {...style} />;
}
