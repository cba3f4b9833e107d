import { createLock } from '#/communication/clients/createLock';
import { logger } from '#/core/logging/logger';
import { sleep } from '#/core/time';
import { SSID_PREFIX } from '#/devices/ssidPrefix';
import { getBuildSetting } from '#/platform/buildSettings';
import { getWifiName } from '#/platform/network';
import { forceWifiUsage, joinWifi, scanWifiNetworks } from '#/platform/wifi';
import { createPatience } from './createPatience';
import { onboardingTimes } from './onboardingTimes';

/** The same for every device, so that no user has to type one. */
const ACCESS_POINT_PWD = getBuildSetting('ACCESS_POINT_PWD') ?? '';

/** A release must not overtake the join or the binding that it undoes. */
const inTurn = createLock();

/** Whether a network is one that a new device opens for its set-up. */
export const isDeviceNetwork = (ssid: string): boolean => ssid.startsWith(SSID_PREFIX);

/** What a device calls itself in the air ends like its id. */
export const isNameOf = (localDeviceId: string, name: string): boolean =>
  name.toLowerCase().endsWith(localDeviceId.slice(-6).toLowerCase());

/**
 * The network of the nearest new device, or that of the one with this id. Of those that were turned down
 * only when there is no other.
 */
export async function findDeviceNetwork(
  localDeviceId = '',
  turnedDown: readonly string[] = [],
): Promise<string | undefined> {
  const networks = await scanWifiNetworks();
  logger.log('wifiList', networks);
  const names = networks
    .filter(({ SSID }) => isDeviceNetwork(SSID) && isNameOf(localDeviceId, SSID))
    .sort((a, b) => b.level - a.level)
    .map(({ SSID }) => SSID);
  return names.find((name) => !turnedDown.includes(name)) ?? names[0];
}

export const joinDeviceNetwork = (ssid: string): Promise<void> =>
  inTurn(() => joinWifi(ssid, ACCESS_POINT_PWD));

/**
 * Binds the app to the device's network, which leads nowhere else, or releases it: then the phone
 * goes home by itself.
 */
export const enforceWifiUsage = (isBound: boolean): Promise<void> => inTurn(() => forceWifiUsage(isBound));

/** "" while the phone is in no network, or cannot tell. */
const readSsid = async (): Promise<string> => (await getWifiName().catch(() => null)) ?? '';

/** Whether the phone is in the network of a new device. */
export const isInDeviceNetwork = async (): Promise<boolean> => isDeviceNetwork(await readSsid());

/** Waits until the phone is in another network than a new device's; answers whether that came in time. */
export async function waitForOtherNetwork(limit: number, signal: AbortSignal): Promise<boolean> {
  for (const isOver = createPatience(limit); !isOver(); await sleep(onboardingTimes.networkCheck)) {
    signal.throwIfAborted();
    const ssid = await readSsid();
    if (ssid && !isDeviceNetwork(ssid)) return true;
  }
  return false;
}
