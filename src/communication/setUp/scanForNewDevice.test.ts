import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { useConnectionStore } from '../connections/connectionStore';
import type { PretendDevice } from '../managers/testing/PretendDevice';
import { PretendHome } from '../managers/testing/PretendHome';
import { OnboardingProvisioningState, onboardingProvisioner as provisioner } from './onboardingProvisioner';

// The last step of setting up a new device: the app scans the network until the device is connected at home.

describe('the search for a new device', () => {
  let home: PretendHome;
  let lamp: PretendDevice;
  /** Scans the network every three seconds until the device is connected. */
  const startSearchFor = (id: string) => provisioner.startOnboardingDeviceMdnsDiscovery(id);

  beforeEach(async () => {
    home = new PretendHome();
    lamp = home.addNewerDevice('lamp', { onboardingComplete: false });
    lamp.isAnnounced = false; // until a test changes this
    provisioner.setConnectionGetter(useConnectionStore.getState().getConnection);
    provisioner.setOnboardingProvisioningState(OnboardingProvisioningState.SKIP); // this lamp needs no Wi-Fi settings
    home.start(); // with fake timers

    startSearchFor(lamp.id);
    await vi.advanceTimersByTimeAsync(30_000); // the search goes on, because it has found nothing yet
  });
  afterEach(() => {
    provisioner.reset();
    home.stop();
  });

  it('connects the device when it announces itself', async () => {
    expect(home.isScanning).toBe(true);

    lamp.isAnnounced = true;
    await vi.advanceTimersByTimeAsync(3_000); // until the next scan

    expect(home.routeTo(lamp)).toBe('local connected');
  });

  it('ends together with the setup when the device is connected', async () => {
    lamp.isAnnounced = true;
    await vi.advanceTimersByTimeAsync(6_000); // one scan connects the device, and the next one finds it connected

    expect(home.isScanning).toBe(false);
    expect(provisioner.getOnboardingDeviceId()).toBe('');
    expect(provisioner.getOnboardingProvisioningState()).toBe(OnboardingProvisioningState.IDLE);
  });

  it('succeeds even if the app has searched for another device in between', async () => {
    startSearchFor('other-lamp');
    startSearchFor(lamp.id);

    lamp.isAnnounced = true;
    await vi.advanceTimersByTimeAsync(6_000);

    expect(home.routeTo(lamp)).toBe('local connected');
    expect(home.isScanning).toBe(false);
    expect(provisioner.getOnboardingDeviceId()).toBe('');
  });
});
