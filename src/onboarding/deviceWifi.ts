import { createLock } from '#/communication/clients/createLock';
import { logger } from '#/core/logging/logger';
import { sleep } from '#/core/time';
import { SSID_PREFIX } from '#/devices/ssidPrefix';
import { getBuildSetting } from '#/platform/buildSettings';
import { getWifiName } from '#/platform/network';
import { forceWifiUsage, joinWifi, scanWifiNetworks } from '#/platform/wifi';
import { createTimeout } from './createTimeout';
import { onboardingTimeouts } from './onboardingTimeouts';

/** The password of the device's Wi-Fi. It is the same for all devices, so that users don't have to enter it. */
const ACCESS_POINT_PWD = getBuildSetting('ACCESS_POINT_PWD') ?? '';

/**
 * Runs changes to the phone's Wi-Fi one after the other. Otherwise, the phone could leave a device's network before it
 * has finished joining it.
 */
const inTurn = createLock();

/** Whether this is the network that a new device opens for its setup. */
export const isDeviceNetwork = (ssid: string): boolean => ssid.startsWith(SSID_PREFIX);

/** Whether a Bluetooth or Wi-Fi name belongs to the device. Both end with the last characters of the device's id. */
export const isNameOf = (localDeviceId: string, name: string): boolean =>
  name.toLowerCase().endsWith(localDeviceId.slice(-6).toLowerCase());

/**
 * Returns the network of the nearest new device, or of the device with this id. A network from `rejectedNames` is only
 * returned if there is no other.
 */
export async function findDeviceNetwork(
  localDeviceId = '',
  rejectedNames: readonly string[] = [],
): Promise<string | undefined> {
  const networks = await scanWifiNetworks();
  logger.log('wifiList', networks);
  const names = networks
    .filter(({ SSID }) => isDeviceNetwork(SSID) && isNameOf(localDeviceId, SSID))
    .sort((a, b) => b.level - a.level)
    .map(({ SSID }) => SSID);
  return names.find((name) => !rejectedNames.includes(name)) ?? names[0];
}

export const joinDeviceNetwork = (ssid: string): Promise<void> =>
  inTurn(() => joinWifi(ssid, ACCESS_POINT_PWD));

/**
 * Binds the app to the device's network, or releases it. While the app is bound, it can only reach the device. After a
 * release, the phone returns to its own network automatically.
 */
export const enforceWifiUsage = (isBound: boolean): Promise<void> => inTurn(() => forceWifiUsage(isBound));

/** Returns the name of the phone's network, or "" if it has none or can't read the name. */
const readSsid = async (): Promise<string> => (await getWifiName().catch(() => null)) ?? '';

export const isInDeviceNetwork = async (): Promise<boolean> => isDeviceNetwork(await readSsid());

/** Waits until the phone is in a Wi-Fi other than a new device's. Resolves to false if this takes too long. */
export async function waitForOtherNetwork(limit: number, signal: AbortSignal): Promise<boolean> {
  for (const isOver = createTimeout(limit); !isOver(); await sleep(onboardingTimeouts.networkCheck)) {
    signal.throwIfAborted();
    const ssid = await readSsid();
    if (ssid && !isDeviceNetwork(ssid)) return true;
  }
  return false;
}
