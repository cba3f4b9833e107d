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
import { onboardingTimes } from '../onboardingTimes';
import { sendBroadcast } from '../sendBroadcast';
import type { Step } from './Step';

/** Gets ready for the device at home: newer ones are looked for, older ones connect by themselves. */
export const startNetworkListener: Step = async (context, signal) => {
  const { device } = context;
  const isRest = hasRESTCapability(device.hw_version);
  const trace = (title: string) => addTrace('startNetworkListener', { title, data: { ...device } });
  trace(`REST ENABLED: ${isRest}`);
  if (isRest) {
    // Over Bluetooth LE the device tells when it is there.
    if (!isBluetoothOnboarding(context))
      onboardingProvisioner.setOnboardingProvisioningState(OnboardingProvisioningState.SKIP);
    onboardingProvisioner.startOnboardingDeviceMdnsDiscovery(device.unit_id);
    // Without it the device is registered once it is connected.
    const record = getDeviceById(device.unit_id)(getState());
    if (record)
      await registerDevice(record, 'startNetworkListener').catch((error) =>
        warnS('startNetworkListener', 'REST error:', describeFailure(error).message),
      );
  } else {
    void closeTcpServer();
    trace('Closing tcp server');
    await sleep(onboardingTimes.serverPause);
    signal.throwIfAborted();
    dispatch(connectionActions.setOnboardingMode('start-listener'));
    sendBroadcast();
  }
};
