import { WifiStrengthBad, WifiStrengthExcellent, WifiStrengthGood, WifiStrengthOk } from '#/icons';

/** The first revision's chip tells a level from 0 to 255, all others tell dBm. */
export function getWifiStrengthIcon(signal: number, hardwareRevision: string | undefined) {
  if (Number(hardwareRevision) < 2) {
    if (signal > 195) return WifiStrengthExcellent;
    if (signal >= 128) return WifiStrengthGood;
    return signal >= 64 ? WifiStrengthOk : WifiStrengthBad;
  }
  if (signal > -50) return WifiStrengthExcellent;
  if (signal > -60) return WifiStrengthGood;
  return signal > -70 ? WifiStrengthOk : WifiStrengthBad;
}
