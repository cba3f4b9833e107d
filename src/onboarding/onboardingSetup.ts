/*
 * Binds the names that the states use to code: steps as actors, guards, and actions. Guards only
 * read the context or the store. Actions either change the context through assign, or act outside
 * it on the store, the connections and the device's record. The context is the only state that
 * they share, and it is passed whole to the steps through input.
 */
import { assign, setup } from 'xstate';
import { closeTcpServer } from '#/communication/managers/tcpServer';
import { onboardingProvisioner } from '#/communication/setUp/onboardingProvisioner';
import { getSkipOnboardingNotice } from '#/core/appSlice';
import { logS } from '#/core/logging/log';
import { ProductIds } from '#/core/productIds';
import { dispatch, getState } from '#/core/store/storeAccess';
import { connectionActions, type OnboardingMode } from '#/devices/connectionsSlice';
import { configUpdateSignal } from '#/devices/products/deviceConfigSlice';
import { getIdentTypeByProductId, IdentVariants } from '#/devices/products/productFamily';
import { describeError, type FailingStep } from './describeError';
import { createCloudDevice, hasDeviceConnection, onConnect, reScan } from './deviceAtHome';
import { disconnectNewDevice } from './disconnectNewDevice';
import { forgetUnfinishedDevice } from './forgetUnfinishedDevice';
import { isBluetoothOnboarding, type OnboardingContext, type OnboardingInput } from './onboardingContext';
import type { OnboardingEvents } from './onboardingEvents';
import { saveDevice } from './saveDevice';
import { sendBroadcast } from './sendBroadcast';
import * as accessPointSteps from './steps/accessPointSteps';
import * as bluetoothSteps from './steps/bluetoothSteps';
import * as commonSteps from './steps/commonSteps';
import { findDeviceAgain } from './steps/findDeviceAgain';
import { forgetFormerDevice } from './steps/forgetFormerDevice';
import { asActors } from './steps/Step';
import { startNetworkListener } from './steps/startNetworkListener';
import { waitForDevice } from './steps/waitForDevice';

/**
 * Both limits count the first attempt, while the counters in the context count only retries, hence
 * the "- 1" in the guards. With 3 searches, the guard sees 0, 1 and 2 after the empty searches,
 * and 2 >= 2 ends the series.
 */
const BLE_SEARCHES = 3;
const CONNECT_ATTEMPTS = 6;

/** Passes the whole context to each step. */
export const input = ({ context }: { context: OnboardingContext }) => context;

/**
 * Works only in onError, because it reads event.error. The step names the error code's origin, not
 * the state: GET_DEVICE_IDENT passes GET_DEVICE_INFO, so both ways of connecting report the same
 * code.
 */
export const assignError = (step: FailingStep) => ({
  type: 'assignError' as const,
  params: ({ event }: { event: { error: unknown } }) => ({ step, failure: event.error }),
});

export const setMode = (mode: OnboardingMode) => ({ type: 'setMode' as const, params: { mode } });

/** The products that can be set up. The pet fountain has a separate app. */
const supportedFamilies: readonly (IdentVariants | undefined)[] = [
  IdentVariants.airpurifier,
  IdentVariants['tr-vqmx5'],
  IdentVariants.ledshield,
  IdentVariants.lighting,
  IdentVariants.zr2,
];

const familyOf = ({ device }: OnboardingContext) => getIdentTypeByProductId(device.product_id);

export const onboarding = setup({
  types: {
    context: {} as OnboardingContext,
    events: {} as OnboardingEvents,
    input: {} as OnboardingInput,
  },
  actors: asActors({
    ...commonSteps,
    ...bluetoothSteps,
    ...accessPointSteps,
    forgetFormerDevice,
    startNetworkListener,
    waitForDevice,
    findDeviceAgain,
  }),
  guards: {
    skipOnboardingNotice: () => getSkipOnboardingNotice(getState()),
    skipAP: ({ context }) => context.skipAP,
    isBluetoothOnboarding: ({ context }) => isBluetoothOnboarding(context),
    isSupported: ({ context }) => supportedFamilies.includes(familyOf(context)),
    // Needed for the way over Wi-Fi, which doesn't pass VALIDATE_DEVICE_SUPPORT. Over Bluetooth,
    // isSupported has already turned this family away.
    isFountain: ({ context }) => familyOf(context) === IdentVariants.drinu,
    // A search resets retriedDeviceId to "", so a device with an id that was found by a normal
    // search has to be confirmed with NEXT.
    isBackAtDevice: ({ context }) => context.device.unit_id === context.retriedDeviceId,
    isLedBandix: ({ context }) => context.device.product_id.startsWith(ProductIds.LED_STRIP_RGBCW),
    isAirPuvra: ({ context }) => context.device.product_id.startsWith(ProductIds.AIR_PUVRA),
    hasDeviceConnection: ({ context }) => hasDeviceConnection(context),
    maxBleSearchReached: ({ context }) => context.bleSearchRetries >= BLE_SEARCHES - 1,
    maxApcRetriesReached: ({ context }) => context.apcConnectRetries >= CONNECT_ATTEMPTS - 1,
    maxTcpRetriesReached: ({ context }) => context.tcpConnectRetries >= CONNECT_ATTEMPTS - 1,
  },
  actions: {
    assignError: assign({
      error: (_, { step, failure }: { step: FailingStep; failure: unknown }) => describeError(step, failure),
    }),
    cleanUp: assign({ bleSearchRetries: 0, apcConnectRetries: 0, tcpConnectRetries: 0 }),
    setMode: (_, { mode }: { mode: OnboardingMode }) =>
      void dispatch(connectionActions.setOnboardingMode(mode)),
    // Also undoes the mode 'listening' when a device is set up again after the wait. Closing the
    // server isn't awaited, so the mode changes at once.
    stopListener: () => {
      void closeTcpServer();
      dispatch(connectionActions.setOnboardingMode('running'));
    },
    rejectDevice: assign({
      // Appends without looking for duplicates. The name is still "" if the setup fails before it
      // has found a device.
      rejectedNames: ({ context }) => [...context.rejectedNames, context.advertisedName],
    }),
    disconnectNewDevice: () => void disconnectNewDevice(),
    saveDevice: ({ context }) => saveDevice(context),
    forgetDevice: ({ context }) => forgetUnfinishedDevice(context.device.unit_id),
    sendBroadcast,
    onConnect: ({ context }) => onConnect(context),
    reScan: ({ context }) => reScan(context),
    stopMdnsDiscoveryInterval: () => void onboardingProvisioner.stopMdnsDiscoveryInterval(),
    // The message is current, because assignError runs on the transition, before the entry actions
    // of ERROR.
    reportError: ({ context }) =>
      logS('onboardingMachine', 'error while onboarding:', context.error?.message),
    createCloudDevice: ({ context }) => createCloudDevice(context),
    configUpdate: () => void dispatch(configUpdateSignal()),
  },
});
