import type { OnboardingContext } from '#/onboarding/onboardingContext';
import type { OnboardingEvents } from '#/onboarding/onboardingEvents';
import type { OnboardingSteps } from '#/onboarding/onboardingSteps';

export interface StepProps {
  step: OnboardingSteps;
  context: OnboardingContext;
  send(event: OnboardingEvents): void;
}
