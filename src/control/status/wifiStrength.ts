/** The ratings are also the keys of their texts in the translation namespace "device". */
export type WifiStrength = 'excellent' | 'good' | 'ok' | 'bad';

/** Devices of the first hardware revision report a level from 0 to 255, and all others dBm. */
export function getWifiStrength(signal: number, hardwareRevision: string | undefined): WifiStrength {
  if (Number(hardwareRevision) < 2) {
    if (signal > 195) return 'excellent';
    if (signal >= 128) return 'good';
    return signal >= 64 ? 'ok' : 'bad';
  }
  if (signal > -50) return 'excellent';
  if (signal > -60) return 'good';
  return signal > -70 ? 'ok' : 'bad';
}
