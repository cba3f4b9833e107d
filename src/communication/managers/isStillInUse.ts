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
import { answersAt, knownAddressOf } from './deviceAddresses';

const PONG_CHECK_MS = 50;

/** Whether the device answers over its encrypted link at home. If not, the link has been closed when this resolves. */
export async function answersOver(link: DeviceClient): Promise<boolean> {
  if (!link.isPinging) void link.ping();
  while (link.isPinging) await sleep(PONG_CHECK_MS);
  return findLinkAtHome(link.device.localDeviceId) === link;
}

async function answersAtHome(device: DeviceRecord): Promise<boolean> {
  const { localDeviceId, hardwareRevision } = device;
  if (hasRESTCapability(hardwareRevision)) {
    const ipAddress = knownAddressOf(localDeviceId);
    return !!ipAddress && answersAt(ipAddress, device);
  }
  const link = findLinkAtHome(localDeviceId);
  return !!link && answersOver(link);
}

export async function answersThroughCloud({ localDeviceId }: DeviceRecord): Promise<boolean> {
  const token = getAccountToken(getState());
  // The given record may be from the device's setup, when it had no cloud id yet. So the id is read from the store.
  const cloudDeviceId = getDeviceById(localDeviceId)(getState())?.cloudDeviceId;
  if (!token || !cloudDeviceId) return false;
  const { data } = await cloudService.getDevicePing(token, cloudDeviceId);
  // If the cloud can't reach the device, it still answers with a success, but without a pong.
  return isMessage(data) && data.type === MessageType.PONG;
}

/**
 * Whether a device of the home still accepts this app's keys. After a reset, it no longer does. So if the keys are
 * accepted, a device with the same id that is waiting to be set up must be a different one.
 */
export const isStillInUse = async (device: DeviceRecord): Promise<boolean> =>
  (await answersAtHome(device)) || (await answersThroughCloud(device));

export async function listDevicesInUse(): Promise<string[]> {
  const devices = getDeviceList(getState());
  const answers = await Promise.all(devices.map(isStillInUse));
  return devices.filter((_, index) => answers[index]).map(({ localDeviceId }) => localDeviceId);
}
