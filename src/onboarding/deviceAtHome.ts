import { type Connection, ConnectionStatus, ConnectionType } from '#/communication/connections/connection';
import { mdnsDiscoveryService } from '#/communication/discovery/mdnsDiscoveryService';
import {
  OnboardingProvisioningState,
  onboardingProvisioner,
} from '#/communication/setUp/onboardingProvisioner';
import { addTrace } from '#/core/logging/trace';
import { ownEntry } from '#/core/ownEntry';
import { dispatch, getState } from '#/core/store/storeAccess';
import { connectionActions } from '#/devices/connectionsSlice';
import { getDeviceById } from '#/devices/devicesSlice';
import { hasRESTCapability } from '#/devices/hasRESTCapability';
import { finishSetUp } from './finishSetUp';
import type { OnboardingContext } from './onboardingContext';

const findConnection = ({ connections, device }: OnboardingContext): Connection | undefined =>
  ownEntry(connections, device.unit_id);

/** Whether the new device can be reached in the home network. A connection through the cloud isn't enough. */
export function hasDeviceConnection(context: OnboardingContext): boolean {
  const { status, type } = findConnection(context) ?? {};
  addTrace('hasDeviceConnection', { title: 'Connection check...', data: { status, type } });
  const isAtHome = status === ConnectionStatus.connected && type === ConnectionType.local;
  if (isAtHome)
    addTrace('hasDeviceConnection', {
      title: 'Connection check completed',
      data: { status, type, ...context.device },
    });
  return isAtHome;
}

export function onConnect(context: OnboardingContext): void {
  const connection = findConnection(context);
  if (hasRESTCapability(context.device.hw_version)) mdnsDiscoveryService.stopScan();
  if (connection) finishSetUp(connection);
  dispatch(connectionActions.setOnboardingMode('idle'));
}

/**
 * Searches again for a device that hasn't connected in time. Does nothing for older devices, which connect to the app
 * when they receive a broadcast.
 */
export function reScan({ device, runRestConnectionDiscoveryInterval }: OnboardingContext): void {
  if (!hasRESTCapability(device.hw_version)) return;
  runRestConnectionDiscoveryInterval(device.unit_id, 'onboardingMachine');
  onboardingProvisioner.setOnboardingProvisioningState(OnboardingProvisioningState.SKIP);
  onboardingProvisioner.startOnboardingDeviceMdnsDiscovery(device.unit_id);
}

/** Registers the device in the cloud in the background, unless it is already registered. */
export function createCloudDevice({ device, enableCloudConnectionOnDevice }: OnboardingContext): void {
  const record = getDeviceById(device.unit_id)(getState());
  if (record) enableCloudConnectionOnDevice(record, `onboardinMachine ${crypto.randomUUID()}`);
}
