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

/** On a lower screen the notices of the app would lie on the buttons of a set-up. */
const ROOMY_HEIGHT = 800;
/** There they lie on the heading, below the close button. */
const TOAST_TOP = 72;

/** One set-up for as long as the screen is open. Every way out ends it, the back key and a gesture too. */
export function useOnboardingRun(): OnboardingRun | undefined {
  const services = { ...useCloudConnections(), ...useLocalRestConnectionContext() };
  const navigation = useNavigation();
  const { top } = useSafeAreaInsets();
  const [run, setRun] = useState<OnboardingRun>();
  useLayoutEffect(() => {
    const showToast: OnboardingServices['showToast'] = (toast) => {
      const isLow = Dimensions.get('window').height < ROOMY_HEIGHT;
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
    // Before the screen has slid away the user may have begun the next one.
    const stopListening = navigation.addListener('beforeRemove', end);
    return () => {
      stopListening();
      end();
    };
  }, [navigation]);
  return run;
}

const TELL_MS = 1000;

/** In these steps the device may come home. */
const waitingSteps: readonly OnboardingSteps[] = ['WAIT_FOR_DEVICE_CONNECTION', 'ERROR_DEVICE_CONNECTION'];

/** While the run waits for its device it hears of all connections. */
export function useConnectionReports(step: OnboardingSteps, { actor }: OnboardingRun): void {
  useEffect(() => {
    if (!waitingSteps.includes(step)) return;
    const tell = () =>
      actor.send({ type: 'UPDATE_CONNECTIONS', data: useConnectionStore.getState().getConnections() });
    tell();
    const telling = setInterval(tell, TELL_MS);
    return () => clearInterval(telling);
  }, [step, actor]);
}
