import type { ComponentProps } from 'react';
import { useTranslation } from 'react-i18next';
import { logS } from '#/core/logging/log';
import { Button } from '#/ui/Button';
import { Paragraph } from '#/ui/Paragraph';
import { Illustration } from './Illustration';
import { StepLayout } from './StepLayout';

/*
 * Views for a device that isn't found or can't be connected. The setup doesn't use them, but shows `ErrorView` instead.
 */

interface NotFoundLayoutProps extends ComponentProps<typeof StepLayout> {
  picture: ComponentProps<typeof Illustration>['name'];
  button: string;
  onPress(): void;
}

const NotFoundLayout = ({ picture, button, onPress, children, ...heading }: NotFoundLayoutProps) => (
  <StepLayout {...heading}>
    <Illustration name={picture} />
    {children}
    <Button text={button} onPress={onPress} />
  </StepLayout>
);

export function SearchingErrorView({ handleRetry }: { handleRetry(): void }) {
  const { t } = useTranslation();
  return (
    <NotFoundLayout
      headline={t('search:notfound_subtitle')}
      paragraph={t('search:notfound_instruction')}
      picture="NO_DEVICE"
      button={t('onboarding:try_again')}
      onPress={handleRetry}
    />
  );
}

/** Asks the user to join the device's Wi-Fi in the phone's settings. */
export function ConnectApManuallyView({ onNext }: { onNext(): void }) {
  const { t } = useTranslation();
  return (
    <NotFoundLayout
      headline={t('search:search_manually')}
      picture="SEARCH"
      button={t('common:continue')}
      onPress={onNext}
    >
      <Paragraph center text={t('search:search_manually_instructions')} />
    </NotFoundLayout>
  );
}

export function ConnectErrorView() {
  const { t } = useTranslation();
  return (
    <NotFoundLayout
      headline={t('pairing:subtitle')}
      paragraph={t('pairing:error_text')}
      picture="NO_DEVICE"
      button={t('onboarding:retry_search')}
      onPress={() => logS('ConnectErrorView', 'Retry pressed')}
    />
  );
}
