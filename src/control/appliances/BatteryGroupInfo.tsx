/*
 * Shows a single battery row for a group of devices. The connection states of all members are
 * reduced to one reading, which also takes the given connection status and the time option into
 * account.
 */
import type { ConnectionStatus } from '#/communication/connections/connection';
import { useGroupConnectionState } from '#/communication/connections/connectionReaders';
import type { DeviceRef } from '#/devices/deviceRef';
import { BatteryRow, type BatteryRowStyle } from './BatteryRow';
import { readGroupBattery } from './batteryReading';

interface BatteryGroupInfoProps extends BatteryRowStyle {
  group: { devices: readonly DeviceRef[] };
  connectionStatus?: ConnectionStatus;
  /** Whether to show the remaining charging time, too. */
  isApproximatelyTimeVisible?: boolean;
}

export function BatteryGroupInfo({
  group,
  connectionStatus,
  isApproximatelyTimeVisible = true,
  ...style
}: BatteryGroupInfoProps) {
  const states = useGroupConnectionState(group.devices);
  // The style comes last, so it wins over a field of the same name.
  return (
    <BatteryRow {...readGroupBattery(states, { connectionStatus, isApproximatelyTimeVisible })} {...style} />
  );
}
