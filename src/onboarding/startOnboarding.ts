import { type ActorRefFrom, createActor } from 'xstate';
import { homeExchange } from '#/communication/cloud/sync/sharedLists';
import { useConnectionStore } from '#/communication/connections/connectionStore';
import { onboardingProvisioner } from '#/communication/setUp/onboardingProvisioner';
import { getSkipAP, getVirtualDeviceIP } from '#/core/appSlice';
import { logger } from '#/core/logging/logger';
import { addTrace } from '#/core/logging/trace';
import { dispatch, getState } from '#/core/store/storeAccess';
import { connectionActions } from '#/devices/connectionsSlice';
import { getPassword, getSsid } from '#/devices/wifiSlice';
import { forgetUnfinishedDevice } from './forgetUnfinishedDevice';
import { leaveDevice } from './leaveDevice';
import type { OnboardingServices } from './onboardingContext';
import { onboardingMachine } from './onboardingMachine';
import type { OnboardingSteps } from './onboardingSteps';

export interface OnboardingRun {
  /** Tells the step (`value`) and what is known (`context`), and takes what the user does. */
  readonly actor: ActorRefFrom<typeof onboardingMachine>;
  /** The user gives the device up, even if it is on its way home. */
  cancel(): void;
  /**
   * To be called on every way out, also after a success: it lets go of the device, gives the phone's
   * network back to the app, and lets the home's devices connect again. What may still come home stays
   * noted, and is set up as soon as it answers.
   */
  end(): void;
}

const TAG = 'OnboardingMachine Actions';

function logStep(step: OnboardingSteps): void {
  logger.log(TAG, `Entering Step: ${step}`);
  addTrace(TAG, { title: `Entering Step${step}`, data: {} });
}

/** Begins to add a device to the home. */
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
      if (!actor.getSnapshot().context.isOnItsWay) cancel();
      dispatch(connectionActions.setOnboardingMode('idle'));
      // Until now, what other phones told of the device was left aside.
      void homeExchange.untilRead();
      onboardingProvisioner.reset();
      void leaveDevice();
    },
  };
}
