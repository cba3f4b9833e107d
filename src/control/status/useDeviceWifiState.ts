/*
 * Picks a device's Wi-Fi values from its connection state, all undefined if there are none.
 */
import { useMemo } from 'react';
import { useConnectionState } from '#/communication/connections/connectionReaders';

interface WifiParameters {
  security?: string;
  channel?: number;
  rssi?: number;
}

export function useDeviceWifiState(localDeviceId: string) {
  const { security, channel, rssi } =
    (useConnectionState(localDeviceId, 'wifi_parameters') as WifiParameters | null | undefined) ?? {};
  // The result stays the same object until one of the values changes.
  return useMemo(() => ({ security, channel, wifiSignalStrength: rssi }), [security, channel, rssi]);
}
