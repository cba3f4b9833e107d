import { getAccountToken } from '#/core/account/accountSlice';
import { getState } from '#/core/store/storeAccess';
import { sleep } from '#/core/time';
import { type DeviceRecord, getDeviceById, getDeviceList } from '#/devices/devicesSlice';
import { hasRESTCapability } from '#/devices/hasRESTCapability';
import type { DeviceClient } from '../clients/deviceClient';
import { isMessage } from '../clients/readOutcome';
import { cloudService } from '../cloud/api/cloudService';
import { findLinkAtHome } from '../connections/connectionRules';
import { MessageType } from '../messages/commands';
import { isAt, knownAddressOf } from './deviceAddresses';

const PONG_CHECK_MS = 50;

/** Whether the device answers over its encrypted link at home. One that doesn't has lost it by then. */
export async function answersOver(link: DeviceClient): Promise<boolean> {
  if (!link.isPinging) void link.ping();
  while (link.isPinging) await sleep(PONG_CHECK_MS);
  return findLinkAtHome(link.device.localDeviceId) === link;
}

async function answersAtHome(device: DeviceRecord): Promise<boolean> {
  const { localDeviceId, hardwareRevision } = device;
  if (hasRESTCapability(hardwareRevision)) {
    const ipAddress = knownAddressOf(localDeviceId);
    return !!ipAddress && isAt(ipAddress, device);
  }
  const link = findLinkAtHome(localDeviceId);
  return !!link && answersOver(link);
}

export async function answersThroughCloud({ localDeviceId }: DeviceRecord): Promise<boolean> {
  const token = getAccountToken(getState());
  // A link that began in a set-up holds a record from before the cloud knew the device.
  const cloudDeviceId = getDeviceById(localDeviceId)(getState())?.cloudDeviceId;
  if (!token || !cloudDeviceId) return false;
  const { data } = await cloudService.getDevicePing(token, cloudDeviceId);
  // Of a device that it cannot reach the cloud says so, in an answer like any other.
  return isMessage(data) && data.type === MessageType.PONG;
}

/**
 * Whether a device of the home still answers to the keys that this app knows. After a reset it does
 * not, so whoever waits to be set up under its id meanwhile is somebody else.
 */
export const isStillInUse = async (device: DeviceRecord): Promise<boolean> =>
  (await answersAtHome(device)) || (await answersThroughCloud(device));

/** The ids of all devices of the home that are still in use. */
export async function listDevicesInUse(): Promise<string[]> {
  const devices = getDeviceList(getState());
  const answers = await Promise.all(devices.map(isStillInUse));
  return devices.filter((_, index) => answers[index]).map(({ localDeviceId }) => localDeviceId);
}
