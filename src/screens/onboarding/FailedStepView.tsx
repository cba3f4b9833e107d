/*
 * Connects ErrorView to the setup: the error comes from the context, and a retry becomes an event
 * for the current step.
 */
import type { OnboardingEvents } from '#/onboarding/onboardingEvents';
import type { OnboardingSteps } from '#/onboarding/onboardingSteps';
import { ErrorView } from './ErrorView';
import type { StepProps } from './StepProps';

/**
 * Steps that need their own event to retry. Any other step sends RETRY.
 */
const retries: Partial<Record<OnboardingSteps, OnboardingEvents>> = {
  ERROR_WIFI_CONNECTION: { type: 'CHECK_AGAIN' },
  ERROR_DEVICE_CONNECTION: { type: 'RETRY_DEVICE_CONNECTION' },
};

export const FailedStepView = ({ step, context, send }: StepProps) => (
  <ErrorView errorCode={context.error?.errorCode} onRetry={() => send(retries[step] ?? { type: 'RETRY' })} />
);
