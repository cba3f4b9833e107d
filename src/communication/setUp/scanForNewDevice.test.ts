import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { useConnectionStore } from '../connections/connectionStore';
import type { PretendDevice } from '../managers/testing/PretendDevice';
import { PretendHome } from '../managers/testing/PretendHome';
import { OnboardingProvisioningState, onboardingProvisioner as provisioner } from './onboardingProvisioner';

// At the end of a setup, the app scans the home network every three seconds until the new device is connected.

let home: PretendHome;
let lamp: PretendDevice;
const searchFor = (id: string) => provisioner.startOnboardingDeviceMdnsDiscovery(id);
const untilNextScan = () => vi.advanceTimersByTimeAsync(3_000);

beforeEach(() => {
  home = new PretendHome();
  lamp = home.addNewerDevice('lamp', { onboardingComplete: false });
  lamp.isAnnounced = false;
  skipWifiSettings();
  home.start(); // with fake timers
});
afterEach(() => {
  provisioner.reset();
  home.stop();
});

it('the app connects a new device that announces itself after 30 seconds', async () => {
  searchFor(lamp.id);
  await vi.advanceTimersByTimeAsync(30_000);
  expect(home.isScanning).toBe(true);

  lamp.isAnnounced = true;
  await untilNextScan();

  expect(home.routeTo(lamp)).toBe('local connected');
});

it('the search and the setup end when the device is connected', async () => {
  searchFor(lamp.id);
  await vi.advanceTimersByTimeAsync(30_000);

  lamp.isAnnounced = true;
  await untilNextScan(); // connects the lamp
  await untilNextScan(); // ends the search, as the lamp is connected

  expect(home.isScanning).toBe(false);
  expect(provisioner.getOnboardingDeviceId()).toBe('');
  expect(provisioner.getOnboardingProvisioningState()).toBe(OnboardingProvisioningState.IDLE);
});

it('a search succeeds even if the app has searched for another device in between', async () => {
  searchFor(lamp.id);
  await vi.advanceTimersByTimeAsync(30_000);
  searchFor('other-lamp');
  searchFor(lamp.id);

  lamp.isAnnounced = true;
  await untilNextScan(); // connects the lamp
  await untilNextScan(); // ends the search, as the lamp is connected

  expect(home.routeTo(lamp)).toBe('local connected');
  expect(home.isScanning).toBe(false);
  expect(provisioner.getOnboardingDeviceId()).toBe('');
});

/** Starts the setup at its last step, as for a device that already knows the home's Wi-Fi. */
function skipWifiSettings(): void {
  provisioner.setConnectionGetter(useConnectionStore.getState().getConnection);
  provisioner.setOnboardingProvisioningState(OnboardingProvisioningState.SKIP);
}
