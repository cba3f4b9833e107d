import { bytesToHex, utf8ToBytes } from '@noble/ciphers/utils.js';
import { checkLocationPermission } from '#/core/connectivity';
import { ErrorCodes } from '#/devices/errorCodes';
import { getWifiName } from '#/platform/network';
import { randomBytes } from '#/platform/random';
import { isInDeviceNetwork, waitForOtherNetwork } from '../deviceWifi';
import { disconnectNewDevice } from '../disconnectNewDevice';
import { isBluetoothOnboarding } from '../onboardingContext';
import { onboardingTimeouts } from '../onboardingTimeouts';
import type { Step } from './Step';

export const checkPermission: Step = async () => {
  if ((await checkLocationPermission()) !== 'granted') throw new Error('Permissions denied or blocked');
};

export const getCurrentWifiSsid: Step<string> = async () => {
  const ssid = await getWifiName();
  if (!ssid) throw new Error('Cannot detect SSID');
  return ssid;
};

const PBKDF2_ROUNDS = 5000;
const AES_KEY_BITS = 128;

export interface DeviceKeys {
  aesKey: string;
  accessToken: string;
}

/** Creates random keys, which identify the device to the app and the cloud from now on. */
export const createKeys: Step<DeviceKeys> = async () => {
  // The password and the salt are the hexadecimal digits as text, not the bytes that they stand for.
  const drawDigits = () => utf8ToBytes(bytesToHex(randomBytes(16)));
  const password = await crypto.subtle.importKey('raw', drawDigits(), 'PBKDF2', false, ['deriveBits']);
  const key = await crypto.subtle.deriveBits(
    { name: 'PBKDF2', hash: 'SHA-256', salt: drawDigits(), iterations: PBKDF2_ROUNDS },
    password,
    AES_KEY_BITS,
  );
  return { aesKey: bytesToHex(new Uint8Array(key)), accessToken: bytesToHex(randomBytes(10)) };
};

/**
 * Whether a retry can skip the steps that connect to the device. Virtual devices are always there. Real ones have
 * usually been switched off and on, as the error message advises, so they have to be found again.
 */
export const checkError: Step<boolean> = async (context, signal) => {
  if (context.skipAP) return true;
  const isWanted = context.error?.errorCode !== ErrorCodes.DEVICE_IN_USE;
  if (isWanted && !isBluetoothOnboarding(context) && (await isInDeviceNetwork())) return true;
  await disconnectNewDevice();
  await waitForOtherNetwork(onboardingTimeouts.networkReturn, signal);
  return false;
};
