import { useMemo } from 'react';
import { useConnectionState } from '#/communication/connections/connectionReaders';

interface WifiParameters {
  security?: string;
  channel?: number;
  rssi?: number;
}

/** Returns what the device reports about its Wi-Fi connection. */
export function useDeviceWifiState(localDeviceId: string) {
  const { security, channel, rssi } =
    (useConnectionState(localDeviceId, 'wifi_parameters') as WifiParameters | null | undefined) ?? {};
  return useMemo(() => ({ security, channel, wifiSignalStrength: rssi }), [security, channel, rssi]);
}
