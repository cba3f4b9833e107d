import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { provisioningEvents } from '#/platform/provisioning';
import { useConnectionStore } from '../connections/connectionStore';
import { PretendHome } from '../managers/testing/PretendHome';
import { OnboardingProvisioningState, onboardingProvisioner as provisioner } from './onboardingProvisioner';

const { IDLE, RUNNING, SUCCESS, ERROR, SKIP } = OnboardingProvisioningState;

/** The status numbers that the phone reports. */
const WIFI_REFUSED = 2;
const WIFI_APPLIED = 3;
const COMPLETED = 5;
const FAILED = 6;
const UNKNOWN = 1;

afterEach(() => provisioner.reset());

describe('the provisioning of a new device', () => {
  beforeEach(() => {
    provisioner.subscribeProvisioningEvent();
    provisioner.setOnboardingProvisioningState(RUNNING);
  });

  it.each([
    ['goes on when the device has its Wi-Fi settings', WIFI_APPLIED, RUNNING],
    ['goes on when the device has refused its Wi-Fi settings', WIFI_REFUSED, RUNNING],
    ['ends with a success', COMPLETED, SUCCESS],
    ['ends with an error', FAILED, ERROR],
    ['is cancelled by an unknown status', UNKNOWN, IDLE],
  ])('%s', (_, status, expectedState) => {
    provisioningEvents.emit(status);

    expect(provisioner.getOnboardingProvisioningState()).toBe(expectedState);
  });

  it('reports a success once, while the app still waits with connecting the device', () => {
    const stateAtSuccess = vi.fn(() => provisioner.getOnboardingProvisioningState());
    provisioner.setProvisioningSuccessCallback(stateAtSuccess);
    provisioner.subscribeProvisioningEvent(); // a second subscription must not report it again

    provisioningEvents.emit(COMPLETED);

    expect(stateAtSuccess).toHaveBeenCalledTimes(1);
    expect(stateAtSuccess).toHaveReturnedWith(RUNNING);
  });

  it('is no longer tracked after a reset', () => {
    provisioner.reset();
    provisioningEvents.emit(WIFI_APPLIED); // would continue the provisioning

    expect(provisioner.getOnboardingProvisioningState()).toBe(IDLE);
    expect(provisioner.isOnboardingProvisioningCompleted()).toBe(true);
  });
});

it('repeats the scan for a new device until the device is connected at home', async () => {
  const home = new PretendHome();
  const lamp = home.addNewerDevice('lamp', { onboardingComplete: false });
  lamp.isAnnounced = false;
  provisioner.setConnectionGetter(useConnectionStore.getState().getConnection);
  provisioner.setOnboardingProvisioningState(SKIP);
  home.start();

  provisioner.startOnboardingDeviceMdnsDiscovery('previous-lamp');
  provisioner.startOnboardingDeviceMdnsDiscovery(lamp.id);
  await vi.advanceTimersByTimeAsync(30_000);
  expect(home.isScanning).toBe(true);

  lamp.isAnnounced = true;
  await vi.advanceTimersByTimeAsync(3_000);
  expect(home.routeTo(lamp)).toBe('local connected');

  await vi.advanceTimersByTimeAsync(3_000);
  expect(home.isScanning).toBe(false);
  expect(provisioner.getOnboardingDeviceId()).toBe('');
  expect(provisioner.getOnboardingProvisioningState()).toBe(IDLE);
  home.stop();
});
