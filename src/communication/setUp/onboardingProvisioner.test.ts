import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { provisioningEvents } from '#/platform/provisioning';
import { useConnectionStore } from '../connections/connectionStore';
import type { PretendDevice } from '../managers/testing/PretendDevice';
import { PretendHome } from '../managers/testing/PretendHome';
import { OnboardingProvisioningState, onboardingProvisioner as provisioner } from './onboardingProvisioner';

/*
 * A new device is set up in two steps. First it is provisioned: the phone sends it the settings of the home's Wi-Fi.
 * Then the app scans the network until the device is connected at home.
 */

const { IDLE, RUNNING, SUCCESS, ERROR, SKIP } = OnboardingProvisioningState;

afterEach(() => provisioner.reset());

describe('the provisioning of a new device', () => {
  /** The status numbers that the phone reports. */
  const UNKNOWN = 1;
  const WIFI_SETTINGS_REFUSED = 2;
  const WIFI_SETTINGS_ACCEPTED = 3;
  const COMPLETED = 5;
  const FAILED = 6;

  beforeEach(() => {
    provisioner.subscribeProvisioningEvent();
    provisioner.setOnboardingProvisioningState(RUNNING);
  });

  it.each([
    ['goes on when the device has accepted the Wi-Fi settings', WIFI_SETTINGS_ACCEPTED, RUNNING],
    [
      'goes on when the device has refused the settings, until the phone reports a failure',
      WIFI_SETTINGS_REFUSED,
      RUNNING,
    ],
    ['ends with a success when the phone reports one', COMPLETED, SUCCESS],
    ['ends with an error when the phone reports a failure', FAILED, ERROR],
    ['is cancelled by an unknown status', UNKNOWN, IDLE],
  ])('%s', (_, status, expectedState) => {
    provisioningEvents.emit(status);

    expect(provisioner.getOnboardingProvisioningState()).toBe(expectedState);
  });

  it('reports a success only once, even if the app has subscribed twice', () => {
    const onSuccess = vi.fn();
    provisioner.setProvisioningSuccessCallback(onSuccess);
    provisioner.subscribeProvisioningEvent();

    provisioningEvents.emit(COMPLETED);

    expect(onSuccess).toHaveBeenCalledTimes(1);
  });

  // Otherwise, the app could connect to the device before it is ready.
  it('is still running at the moment when it reports a success', () => {
    const readState = vi.fn(() => provisioner.getOnboardingProvisioningState());
    provisioner.setProvisioningSuccessCallback(readState);

    provisioningEvents.emit(COMPLETED);

    expect(readState).toHaveReturnedWith(RUNNING);
  });

  it('is not resumed by the phone’s reports after a reset', () => {
    provisioner.reset();
    provisioningEvents.emit(WIFI_SETTINGS_ACCEPTED);

    expect(provisioner.getOnboardingProvisioningState()).toBe(IDLE);
    // Without a provisioning, there is nothing that the app has to wait for.
    expect(provisioner.isOnboardingProvisioningCompleted()).toBe(true);
  });
});

describe('the scan for a new device', () => {
  let home: PretendHome;
  let lamp: PretendDevice;

  beforeEach(async () => {
    home = new PretendHome();
    lamp = home.addNewerDevice('lamp', { onboardingComplete: false });
    lamp.isAnnounced = false;
    provisioner.setConnectionGetter(useConnectionStore.getState().getConnection);
    provisioner.setOnboardingProvisioningState(SKIP); // this lamp needs no provisioning
    home.start();

    provisioner.startOnboardingDeviceMdnsDiscovery(lamp.id);
    await vi.advanceTimersByTimeAsync(30_000);
  });
  afterEach(() => home.stop());

  it('connects the device when it announces itself', async () => {
    expect(home.isScanning).toBe(true);

    lamp.isAnnounced = true;
    await vi.advanceTimersByTimeAsync(3_000); // a new scan starts every 3 seconds

    expect(home.routeTo(lamp)).toBe('local connected');
  });

  it('ends when the device is connected, which also ends the setup', async () => {
    lamp.isAnnounced = true;
    await vi.advanceTimersByTimeAsync(6_000); // one scan connects the device, and the next one finds it connected

    expect(home.isScanning).toBe(false);
    expect(provisioner.getOnboardingDeviceId()).toBe('');
    expect(provisioner.getOnboardingProvisioningState()).toBe(IDLE);
  });

  it('is not disturbed by an earlier scan for the device of a cancelled setup', async () => {
    provisioner.startOnboardingDeviceMdnsDiscovery('lamp-of-a-cancelled-setup'); // the earlier scan
    provisioner.startOnboardingDeviceMdnsDiscovery(lamp.id);

    lamp.isAnnounced = true;
    await vi.advanceTimersByTimeAsync(6_000);

    expect(home.routeTo(lamp)).toBe('local connected');
    expect(home.isScanning).toBe(false);
    expect(provisioner.getOnboardingDeviceId()).toBe('');
  });
});
