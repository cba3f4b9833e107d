import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { provisioningEvents } from '#/platform/provisioning';
import { OnboardingProvisioningState, onboardingProvisioner as provisioner } from './onboardingProvisioner';

// The first step of setting up a new device is its provisioning: the phone sends it the settings of the home's Wi-Fi.

/** The states of the provisioning in the app. */
const { IDLE, RUNNING, SUCCESS, ERROR } = OnboardingProvisioningState;

afterEach(() => provisioner.reset());

describe('the provisioning of a new device', () => {
  /** The numbers that the phone reports while it provisions a device. */
  const phoneReport = { unknown: 1, wifiRefused: 2, wifiAccepted: 3, completed: 5, failed: 6 };

  beforeEach(() => {
    provisioner.subscribeProvisioningEvent();
    provisioner.setOnboardingProvisioningState(RUNNING);
  });

  it.each([
    ['goes on when the device has accepted the Wi-Fi settings', phoneReport.wifiAccepted, RUNNING],
    // A refusal doesn't end the provisioning. If the phone gives up, it also sends the report `failed`.
    ['goes on when the device has refused the Wi-Fi settings', phoneReport.wifiRefused, RUNNING],
    ['succeeds when the phone reports that it is completed', phoneReport.completed, SUCCESS],
    ['fails when the phone reports that it has failed', phoneReport.failed, ERROR],
    ['ends without a result when the phone sends an unknown report', phoneReport.unknown, IDLE],
  ])('%s', (_, report, expectedState) => {
    provisioningEvents.emit(report);

    expect(provisioner.getOnboardingProvisioningState()).toBe(expectedState);
  });

  it('reports a success only once, even if the app has subscribed twice', () => {
    const onSuccess = vi.fn();
    provisioner.setProvisioningSuccessCallback(onSuccess);
    provisioner.subscribeProvisioningEvent();

    provisioningEvents.emit(phoneReport.completed);

    expect(onSuccess).toHaveBeenCalledTimes(1);
  });

  // Otherwise, the app could connect to the device before it is ready.
  it('is still running at the moment when it reports a success', () => {
    const readState = vi.fn(() => provisioner.getOnboardingProvisioningState());
    provisioner.setProvisioningSuccessCallback(readState);

    provisioningEvents.emit(phoneReport.completed);

    expect(readState).toHaveReturnedWith(RUNNING);
  });

  it('is not resumed by the phone’s reports after a reset', () => {
    provisioner.reset();
    provisioningEvents.emit(phoneReport.wifiAccepted);

    expect(provisioner.getOnboardingProvisioningState()).toBe(IDLE);
  });

  it('prevents connections to the device until a reset', () => {
    const canConnect = provisioner.isOnboardingProvisioningCompleted; // true whenever no provisioning is running
    expect(canConnect()).toBe(false);

    provisioner.reset();
    expect(canConnect()).toBe(true);
  });
});
