/*
 * Hosts the whole setup in one modal: it follows the actor of the current run and shows the view
 * that belongs to the actor's step. The views don't change the step themselves but send events to
 * the actor, whose next snapshot renders the next view. The step also decides whether the user may
 * close the setup and what closing does.
 */
import { StackActions, useNavigation } from '@react-navigation/native';
import { useEffect, useSyncExternalStore } from 'react';
import { useTranslation } from 'react-i18next';
import { useDebugStore } from '#/core/debugStore';
import type { OnboardingRun } from '#/onboarding/startOnboarding';
import { showDialog } from '#/platform/dialogs';
import { type HeaderConfig, preDefinedHeaderCombinations } from '#/ui/layouts/headerConfig';
import { ModalLayout } from '#/ui/layouts/ModalLayout';
import { preDefinedScreenBehaviorCombinations } from '#/ui/layouts/screenBehavior';
import { useWeatherConditions } from '../home/useWeatherConditions';
import { getCloseRule } from './closeRules';
import { OnboardingDebug } from './OnboardingDebug';
import { stepViews } from './stepViews';
import { useConnectionReports, useOnboardingRun } from './useOnboardingRun';

export function OnboardingScreen() {
  const run = useOnboardingRun();
  const { getCurrentWeatherCondition } = useWeatherConditions();
  // Updates the weather when the setup closes, because the user may have granted access to the location.
  useEffect(() => () => void getCurrentWeatherCondition(), []);
  return run ? <CurrentStep run={run} /> : null;
}

/**
 * Separate from OnboardingScreen because its hooks need a run, which may not exist yet.
 */
function CurrentStep({ run }: { run: OnboardingRun }) {
  const { actor } = run;
  // The actor owns the step and the context, so they are read from its snapshot and not copied
  // into state. A new snapshot renders this component again.
  const { value: step, context } = useSyncExternalStore(
    (listener) => {
      const { unsubscribe } = actor.subscribe(listener);
      return unsubscribe;
    },
    () => actor.getSnapshot(),
  );
  useConnectionReports(step, run);
  const { isDebug } = useDebugStore();
  const { t } = useTranslation();
  const navigation = useNavigation();
  const rule = getCloseRule(step);
  const hasCloseButton = rule !== 'no button';
  // The swipe gesture would also close the modal, so it is turned off in the steps that have no
  // close button.
  useEffect(() => navigation.setOptions({ gestureEnabled: hasCloseButton }), [navigation, hasCloseButton]);

  const leave = () => navigation.dispatch(StackActions.popToTop());
  // Cancels the run before the screen goes away. This happens only after the user has confirmed
  // the dialog.
  const abortOnboarding = () => {
    run.cancel();
    leave();
  };
  const confirmAbort = () =>
    showDialog('', t('onboarding:process_break_warning'), [
      { text: t('common:back'), style: 'cancel' },
      { text: t('common:abort_installation'), onPress: abortOnboarding },
    ]);
  // 'skip' and 'next' keep the setup open and let the actor move on, while 'stop at once' leaves
  // without a question. Other rules ask first; 'no button' never gets here, because its header is
  // blank.
  function closeButtonPressHandler(): void {
    if (rule === 'skip') actor.send({ type: 'SKIP' });
    else if (rule === 'next') actor.send({ type: 'NEXT' });
    else if (rule === 'stop at once') leave();
    else confirmAbort();
  }
  const header: HeaderConfig = hasCloseButton
    ? {
        variant: 'rightElementOnly',
        element: { ...preDefinedHeaderCombinations.standardClose, pressHandler: closeButtonPressHandler },
      }
    : { variant: 'blankHeader' };

  // A step may have no view. The modal then stays open with its header and, in debug mode, the
  // debug lines.
  const StepView = stepViews[step];
  return (
    <ModalLayout
      headerConfig={header}
      screenBehavior={preDefinedScreenBehaviorCombinations.inputWithKeyboardDismiss}
    >
      {StepView && <StepView step={step} context={context} send={(event) => actor.send(event)} />}
      {isDebug && <OnboardingDebug step={step} context={context} />}
    </ModalLayout>
  );
}
