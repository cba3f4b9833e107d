import { useTranslation } from 'react-i18next';
import type { OnboardingSteps } from '#/onboarding/onboardingSteps';
import { Illustration } from './Illustration';
import { StepLayout } from './StepLayout';
import type { StepProps } from './StepProps';

const connectingSteps: readonly OnboardingSteps[] = [
  'CREATE_KEYS',
  'CONNECT_TCP',
  'GET_DEVICE_INFO',
  'FORCE_WIFI_USAGE',
];

export function SearchingView({ step }: StepProps) {
  const { t } = useTranslation();
  const isConnecting = connectingSteps.includes(step);
  return (
    <StepLayout
      headline={t(isConnecting ? 'onboarding:connecting_subtitle' : 'search:searching_subtitle')}
      paragraph={t('search:searching_instruction')}
    >
      <Illustration name="SEARCH" />
    </StepLayout>
  );
}
