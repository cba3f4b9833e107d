import { type ActorRefFrom, createActor } from 'xstate';
import { homeSync } from '#/communication/cloud/sync/sharedLists';
import { useConnectionStore } from '#/communication/connections/connectionStore';
import { onboardingProvisioner } from '#/communication/setUp/onboardingProvisioner';
import { getSkipAP, getVirtualDeviceIP } from '#/core/appSlice';
import { logger } from '#/core/logging/logger';
import { addTrace } from '#/core/logging/trace';
import { dispatch, getState } from '#/core/store/storeAccess';
import { connectionActions } from '#/devices/connectionsSlice';
import { getPassword, getSsid } from '#/devices/wifiSlice';
import { disconnectNewDevice } from './disconnectNewDevice';
import { forgetUnfinishedDevice } from './forgetUnfinishedDevice';
import type { OnboardingServices } from './onboardingContext';
import { onboardingMachine } from './onboardingMachine';
import type { OnboardingSteps } from './onboardingSteps';

export interface OnboardingRun {
  /**
   * Provides the current step (`value`) and everything found out so far (`context`), and receives the user's actions.
   */
  readonly actor: ActorRefFrom<typeof onboardingMachine>;
  /** Forgets the device, even if it is already joining the home network. */
  cancel(): void;
  /**
   * Call this whenever the setup ends, whether it has succeeded or not. Disconnects from the device, returns the phone
   * to its previous network, and lets the home's devices connect again. A device that may still join the home network
   * is kept, and its setup is completed as soon as it answers.
   */
  end(): void;
}

const TAG = 'OnboardingMachine Actions';

function logStep(step: OnboardingSteps): void {
  logger.log(TAG, `Entering Step: ${step}`);
  addTrace(TAG, { title: `Entering Step${step}`, data: {} });
}

export function startOnboarding(services: OnboardingServices): OnboardingRun {
  const state = getState();
  onboardingProvisioner.setConnectionGetter(useConnectionStore.getState().getConnection);
  const actor = createActor(onboardingMachine, {
    input: {
      ...services,
      skipAP: getSkipAP(state),
      virtualDeviceIP: getVirtualDeviceIP(state),
      savedSsid: getSsid(state),
      savedPassword: getPassword(state),
    },
  });
  let step: OnboardingSteps;
  actor.subscribe(({ value }) => {
    if (value === step) return;
    step = value;
    logStep(step);
  });
  actor.start();
  actor.send({ type: 'START' });
  const cancel = () => forgetUnfinishedDevice(actor.getSnapshot().context.device.unit_id);
  return {
    actor,
    cancel,
    end() {
      actor.stop();
      if (!actor.getSnapshot().context.isProvisioned) cancel();
      dispatch(connectionActions.setOnboardingMode('idle'));
      // During the setup, changes to the device by other phones were ignored. This fetches them from the cloud.
      void homeSync.untilRead();
      onboardingProvisioner.reset();
      void disconnectNewDevice();
    },
  };
}
