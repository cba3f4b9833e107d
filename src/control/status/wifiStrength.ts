/** How well a device hears its Wi-Fi; the words for it stand under "device". */
export type WifiStrength = 'excellent' | 'good' | 'ok' | 'bad';

/** The first revision's chip tells a level from 0 to 255, all others tell dBm. */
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
