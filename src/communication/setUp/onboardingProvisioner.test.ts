import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { provisioningEvents } from '#/platform/provisioning';
import { useConnectionStore } from '../connections/connectionStore';
import type { PretendDevice } from '../managers/testing/PretendDevice';
import { PretendHome } from '../managers/testing/PretendHome';
import { OnboardingProvisioningState, onboardingProvisioner as provisioner } from './onboardingProvisioner';

// The first step of setting up a new device is its provisioning: the phone sends it the settings of the home's Wi-Fi.

/** The states of the provisioning in the app. */
const { IDLE, RUNNING, SUCCESS, ERROR, SKIP } = OnboardingProvisioningState;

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

// At the end of a setup, the app searches the home network for the new lamp: it scans the network every three seconds.
describe('the search for a new lamp', () => {
  let home: PretendHome;
  let lamp: PretendDevice;
  const getSearch = () => ({
    isScanning: home.isScanning,
    device: provisioner.getOnboardingDeviceId(),
    state: provisioner.getOnboardingProvisioningState(),
  });

  beforeEach(() => {
    home = new PretendHome();
    lamp = home.addUnannouncedDevice('lamp', { onboardingComplete: false });
    provisioner.setConnectionGetter(useConnectionStore.getState().getConnection);
    provisioner.setOnboardingProvisioningState(SKIP); // the lamp needs no Wi-Fi settings any more
    home.start();
    provisioner.startOnboardingDeviceMdnsDiscovery('lamp');
  });

  it('connects to the lamp at the next scan after the lamp has announced itself', async () => {
    await vi.advanceTimersByTimeAsync(30_000);
    expect(getSearch()).toEqual({ isScanning: true, device: 'lamp', state: SKIP });
    expect(home.routeTo(lamp)).toBe('none');

    lamp.isAnnounced = true;
    await vi.advanceTimersByTimeAsync(3_000);

    expect(home.routeTo(lamp)).toBe('local connected');
  });

  it('ends three seconds after the app has connected to the lamp', async () => {
    lamp.isAnnounced = true;
    await vi.advanceTimersByTimeAsync(3_000);
    expect(home.routeTo(lamp)).toBe('local connected');

    await vi.advanceTimersByTimeAsync(3_000);

    expect(getSearch()).toEqual({ isScanning: false, device: '', state: IDLE });
  });

  it('also ends if the app has searched for another lamp in the meantime', async () => {
    await vi.advanceTimersByTimeAsync(30_000);
    provisioner.startOnboardingDeviceMdnsDiscovery('other-lamp');
    provisioner.startOnboardingDeviceMdnsDiscovery('lamp');

    lamp.isAnnounced = true;
    await vi.advanceTimersByTimeAsync(6_000);

    expect(home.routeTo(lamp)).toBe('local connected');
    expect(getSearch()).toEqual({ isScanning: false, device: '', state: IDLE });
  });
});
