import { useTranslation } from 'react-i18next';
import { Button } from '#/ui/Button';
import { SpanFormatter } from '#/ui/SpanFormatter';
import { HelpLink } from './ErrorView';
import { StepLayout } from './StepLayout';
import type { StepProps } from './StepProps';

/** Shown if the phone is still connected to the new device's own Wi-Fi. */
export function TimeoutView({ send }: StepProps) {
  const { t } = useTranslation();
  return (
    <StepLayout headline={t('onboarding:timeout_subtitle')}>
      {t('onboarding:reconnect_wifi_timeout_info')
        .split('#')
        .map((text) => (
          <SpanFormatter center key={text} data={text} />
        ))}
      <Button text={t('common:next')} onPress={() => send({ type: 'NEXT' })} />
      <HelpLink />
    </StepLayout>
  );
}
