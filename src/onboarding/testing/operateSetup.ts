import type { OnboardingEvents } from '../onboardingEvents';
import type { OnboardingSteps } from '../onboardingSteps';
import type { OnboardingRun } from '../startOnboarding';

/** What the app does or shows in the steps that tests look at. */
const plainNames = {
  FACTORY_RESET: 'explaining a reset',
  VIRTUAL_DEVICE: 'asking for a virtual device',
  CONNECT_AP: 'joining the device’s Wi-Fi',
  GET_DEVICE_IDENT: 'identifying the device',
  UNSUPPORTED_DEVICE: 'unsupported device',
  DISPLAY_DEVICE_INFO: 'device found',
  WIFI_PROMPT: 'asking for the home network',
  SEND_CUSTOM_DATA: 'sending the keys',
  CHECK_NETWORK_STATE: 'returning to the home network',
  WIFI_RECONNECT_TIMEOUT: 'stuck in the device’s Wi-Fi',
  WAIT_FOR_DEVICE_CONNECTION: 'waiting for the device',
  ERROR_DEVICE_CONNECTION: 'timeout',
  LENGTH_DETECTION: 'measuring the LED strip',
  AIR_PUVRA_WIZARD_ADDITIONAL_FUNCTIONS: 'air purifier’s wizard',
  FINISHED: 'finished',
  ERROR: 'error',
} as const satisfies Partial<Record<OnboardingSteps, string>>;

export type PlainStep = (typeof plainNames)[keyof typeof plainNames];

/** Returns functions that use a setup as its screens do, and that name its steps in plain words. */
export function operateSetup(getRun: () => OnboardingRun) {
  const send = (event: OnboardingEvents): void => getRun().actor.send(event);
  const getContext = () => getRun().actor.getSnapshot().context;
  const getStep = (): PlainStep | OnboardingSteps => {
    const { value } = getRun().actor.getSnapshot();
    return (plainNames as Partial<Record<OnboardingSteps, PlainStep>>)[value] ?? value;
  };
  return {
    send,
    /** Returns everything that the setup has found out so far. */
    getContext,
    /** Returns what the app is doing. Steps without a plain name keep their own. */
    getStep,
    /** Throws unless the setup is at this step. */
    checkStep(step: PlainStep): void {
      if (getStep() !== step)
        throw new Error(
          `The setup is at "${getStep()}" instead of "${step}". ${getContext().error?.message ?? ''}`,
        );
    },
    tapNext: () => send({ type: 'NEXT' }),
    tapRetry: () => send({ type: getStep() === 'timeout' ? 'RETRY_DEVICE_CONNECTION' : 'RETRY' }),
    submitNetwork(ssid: string, password: string): void {
      send({ type: 'ENTER_SSID', data: ssid });
      send({ type: 'ENTER_PASSWORD', data: password });
      send({ type: 'SUBMIT' });
    },
  };
}
