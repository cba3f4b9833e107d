import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { onboardingDeviceRestServerTracker } from '../setUp/onboardingDeviceRestServerTracker';
import { OnboardingProvisioningState, onboardingProvisioner } from '../setUp/onboardingProvisioner';
import type { PretendDevice } from './testing/PretendDevice';
import { PretendHome } from './testing/PretendHome';

const { RUNNING, SUCCESS, SKIP } = OnboardingProvisioningState;
const { setOnboardingProvisioningState } = onboardingProvisioner;

// A new lamp first joins the Wi-Fi. Then it needs nine seconds to start the server that receives its commands.
describe('a new lamp that announces itself', () => {
  let home: PretendHome;
  let lamp: PretendDevice;

  beforeEach(async () => {
    home = new PretendHome();
    lamp = home.addNewerDevice('lamp', { onboardingComplete: false });
    onboardingProvisioner.setOnboardingDeviceId(lamp.id);
    setOnboardingProvisioningState(RUNNING); // the lamp is joining the Wi-Fi
    await home.startAndConnect();
  });
  afterEach(() => onboardingProvisioner.reset());

  /** From now on, the app waits for the lamp's server. */
  function lampJoinsWifi(): void {
    setOnboardingProvisioningState(SUCCESS);
    void onboardingDeviceRestServerTracker.startHealthCheck(lamp.record.accessToken!, lamp.address);
  }

  async function announceLamp(): Promise<void> {
    home.announce(lamp);
    await vi.advanceTimersByTimeAsync(0); // by default, the app can check the announcement at once
  }

  it('is not connected if an earlier setup fails while the lamp is joining the Wi-Fi', async () => {
    onboardingDeviceRestServerTracker.skipHealthCheck(); // a setup calls this if the lamp doesn't report its address
    await announceLamp();

    expect(home.routeTo(lamp)).toBe('none');
  });

  it('is connected nine seconds after it has joined the Wi-Fi', async () => {
    lampJoinsWifi();

    await vi.advanceTimersByTimeAsync(8_999);
    await announceLamp();
    expect(home.routeTo(lamp)).toBe('none');

    await vi.advanceTimersByTimeAsync(1);
    await announceLamp();
    expect(home.routeTo(lamp)).toBe('local connected');
  });

  it('is connected at once if the phone has joined the lamp’s own Wi-Fi instead', async () => {
    setOnboardingProvisioningState(SKIP);
    await announceLamp();

    expect(home.routeTo(lamp)).toBe('local connected');
  });

  it('is not connected at once if only an earlier setup used the lamp’s own Wi-Fi', async () => {
    setOnboardingProvisioningState(SKIP);
    setOnboardingProvisioningState(RUNNING);

    lampJoinsWifi();
    await announceLamp();

    expect(home.routeTo(lamp)).toBe('none');
  });

  it('is not connected if the user starts the setup again while the app checks the announcement', async () => {
    setOnboardingProvisioningState(SKIP);
    home.delay = () => 1_000; // of the answers to the app's check, in milliseconds
    await announceLamp();

    setOnboardingProvisioningState(RUNNING);
    await vi.advanceTimersByTimeAsync(10_000);

    expect(home.routeTo(lamp)).toBe('none');
  });
});
