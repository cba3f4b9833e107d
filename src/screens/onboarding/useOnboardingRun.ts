import { useNavigation } from '@react-navigation/native';
import { useEffect, useLayoutEffect, useState } from 'react';
import { Dimensions } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import Toast from 'react-native-toast-message';
import { useCloudConnections, useLocalRestConnectionContext } from '#/communication/ConnectionProvider';
import { useConnectionStore } from '#/communication/connections/connectionStore';
import type { OnboardingServices } from '#/onboarding/onboardingContext';
import type { OnboardingSteps } from '#/onboarding/onboardingSteps';
import { type OnboardingRun, startOnboarding } from '#/onboarding/startOnboarding';

/** The screen height, in pixels, below which toasts would cover the buttons of the setup. */
const LOW_SCREEN_HEIGHT = 800;
/** How far toasts are from the top on short screens, in pixels. They cover the heading, but not the close button. */
const TOAST_TOP = 72;

/** Starts a setup, which ends when the user leaves the screen, even with the back key or a gesture. */
export function useOnboardingRun(): OnboardingRun | undefined {
  const services = { ...useCloudConnections(), ...useLocalRestConnectionContext() };
  const navigation = useNavigation();
  const { top } = useSafeAreaInsets();
  const [run, setRun] = useState<OnboardingRun>();
  useLayoutEffect(() => {
    const showToast: OnboardingServices['showToast'] = (toast) => {
      const isLow = Dimensions.get('window').height < LOW_SCREEN_HEIGHT;
      Toast.show({ ...toast, ...(isLow && { position: 'top', topOffset: top + TOAST_TOP }) });
    };
    const started = startOnboarding({ ...services, showToast });
    setRun(started);
    let hasEnded = false;
    const end = () => {
      if (hasEnded) return;
      hasEnded = true;
      started.end();
    };
    // Ends the setup before the closing animation, because the user may start another setup during the animation.
    const stopListening = navigation.addListener('beforeRemove', end);
    return () => {
      stopListening();
      end();
    };
  }, [navigation]);
  return run;
}

const REPORT_INTERVAL_MS = 1000;

/** The steps in which the device may connect to the home network. */
const waitingSteps: readonly OnboardingSteps[] = ['WAIT_FOR_DEVICE_CONNECTION', 'ERROR_DEVICE_CONNECTION'];

/** Reports the state of all device connections to the setup every second while the setup waits for its device. */
export function useConnectionReports(step: OnboardingSteps, { actor }: OnboardingRun): void {
  useEffect(() => {
    if (!waitingSteps.includes(step)) return;
    const sendConnections = () =>
      actor.send({ type: 'UPDATE_CONNECTIONS', data: useConnectionStore.getState().getConnections() });
    sendConnections();
    const timer = setInterval(sendConnections, REPORT_INTERVAL_MS);
    return () => clearInterval(timer);
  }, [step, actor]);
}
