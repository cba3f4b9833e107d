import { registerDevice } from '#/communication/cloud/registerDevice';
import { closeTcpServer } from '#/communication/managers/tcpServer';
import {
  OnboardingProvisioningState,
  onboardingProvisioner,
} from '#/communication/setUp/onboardingProvisioner';
import { warnS } from '#/core/logging/log';
import { addTrace } from '#/core/logging/trace';
import { describeFailure } from '#/core/requests/request';
import { dispatch, getState } from '#/core/store/storeAccess';
import { sleep } from '#/core/time';
import { connectionActions } from '#/devices/connectionsSlice';
import { getDeviceById } from '#/devices/devicesSlice';
import { hasRESTCapability } from '#/devices/hasRESTCapability';
import { isBluetoothOnboarding } from '../onboardingContext';
import { onboardingTimeouts } from '../onboardingTimeouts';
import { sendBroadcast } from '../sendBroadcast';
import type { Step } from './Step';

/**
 * Prepares the app to connect to the device in the home network. Newer devices are searched for, and older ones connect
 * to the app.
 */
export const startNetworkListener: Step = async (context, signal) => {
  const { device } = context;
  const isRest = hasRESTCapability(device.hw_version);
  const trace = (title: string) => addTrace('startNetworkListener', { title, data: { ...device } });
  trace(`REST ENABLED: ${isRest}`);
  if (isRest) {
    // Without Bluetooth LE, the device doesn't report that it has joined the home network, so don't wait for that.
    if (!isBluetoothOnboarding(context))
      onboardingProvisioner.setOnboardingProvisioningState(OnboardingProvisioningState.SKIP);
    onboardingProvisioner.startOnboardingDeviceMdnsDiscovery(device.unit_id);
    // If this fails, the device is registered later, after it has connected.
    const record = getDeviceById(device.unit_id)(getState());
    if (record)
      await registerDevice(record, 'startNetworkListener').catch((error) =>
        warnS('startNetworkListener', 'REST error:', describeFailure(error).message),
      );
  } else {
    void closeTcpServer();
    trace('Closing tcp server');
    await sleep(onboardingTimeouts.serverPause);
    signal.throwIfAborted();
    dispatch(connectionActions.setOnboardingMode('start-listener'));
    sendBroadcast();
  }
};
