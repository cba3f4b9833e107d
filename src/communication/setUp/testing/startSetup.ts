import { onTestFinished, vi } from 'vitest';
import { useConnectionStore } from '../../connections/connectionStore';
import { PretendHome } from '../../managers/testing/PretendHome';
import { OnboardingProvisioningState, onboardingProvisioner as provisioner } from '../onboardingProvisioner';

const { IDLE, SKIP } = OnboardingProvisioningState;

/** Starts an app with a new lamp, which knows the home's Wi-Fi but doesn't announce itself yet. */
export function startSetup() {
  const home = new PretendHome();
  const lamp = home.addNewerDevice('lamp', { onboardingComplete: false });
  lamp.isAnnounced = false;
  provisioner.setConnectionGetter(useConnectionStore.getState().getConnection);
  provisioner.setOnboardingProvisioningState(SKIP); // the lamp needs no Wi-Fi settings any more
  home.start();
  onTestFinished(() => {
    provisioner.reset();
    home.stop();
  });

  return {
    seconds: (count: number) => vi.advanceTimersByTimeAsync(count * 1000),
    appSearchesForLamp: () => provisioner.startOnboardingDeviceMdnsDiscovery('lamp'),
    appSearchesForOtherLamp: () => provisioner.startOnboardingDeviceMdnsDiscovery('other-lamp'),
    /** From now on, the lamp answers when the app scans the network. */
    lampAnnouncesItself() {
      lamp.isAnnounced = true;
    },

    /** Returns how the app is connected to the lamp: "local connected", or "none". */
    connection: () => home.routeTo(lamp),
    /** Returns "searching for lamp", or "ended". */
    state(): string {
      const id = provisioner.getOnboardingDeviceId();
      const step = provisioner.getOnboardingProvisioningState();
      if (home.isScanning && id && step === SKIP) return `searching for ${id}`;
      if (!home.isScanning && id === '' && step === IDLE) return 'ended';
      throw new Error(`Unexpected state: ${JSON.stringify({ isScanning: home.isScanning, id, step })}`);
    },
  };
}
