import { vi } from 'vitest';
import { onboardingDeviceRestServerTracker } from '../../setUp/onboardingDeviceRestServerTracker';
import { OnboardingProvisioningState, onboardingProvisioner } from '../../setUp/onboardingProvisioner';
import { PretendHome } from './PretendHome';

const { RUNNING, SUCCESS, SKIP } = OnboardingProvisioningState;
const { setOnboardingProvisioningState } = onboardingProvisioner;

/** Simulates the setup of a new lamp, which joins the Wi-Fi and then starts the server that receives its commands. */
export class LampSetup {
  readonly #home = new PretendHome();
  readonly #lamp = this.#home.addNewerDevice('lamp', { onboardingComplete: false });

  /** Starts the setup and the app. The lamp is then joining the Wi-Fi. */
  async start(): Promise<void> {
    onboardingProvisioner.setOnboardingDeviceId(this.#lamp.id);
    this.startAgain();
    this.#home.start();
    await vi.advanceTimersByTimeAsync(1_000);
  }

  /** Starts the setup from the beginning. The lamp is then joining the Wi-Fi again. */
  startAgain(): void {
    setOnboardingProvisioningState(RUNNING);
  }

  stop(): void {
    onboardingProvisioner.reset();
    this.#home.stop();
  }

  /** From now on, the app waits for the lamp's server. */
  lampHasJoinedWifi(): void {
    setOnboardingProvisioningState(SUCCESS);
    void onboardingDeviceRestServerTracker.startHealthCheck(
      this.#lamp.record.accessToken!,
      this.#lamp.address,
    );
  }

  /** Sets the lamp up over its own Wi-Fi, where the app doesn't have to wait for anything. */
  phoneJoinsWifiOfLamp(): void {
    setOnboardingProvisioningState(SKIP);
  }

  /** Lets the lamp announce itself. By default, the app can check the announcement at once. */
  async lampAnnouncesItself({ checkTakes = 0 } = {}): Promise<void> {
    this.#home.delay = () => checkTakes;
    this.#home.announce(this.#lamp);
    await vi.advanceTimersByTimeAsync(0);
  }

  /** Returns "local connected", or "none". */
  connection(): string {
    return this.#home.routeTo(this.#lamp);
  }
}
