import { useTranslation } from 'react-i18next';
import { Button } from '#/ui/Button';
import { Paragraph } from '#/ui/Paragraph';
import { AlexaStatusViewContainer } from './AlexaStatusViewContainer';

interface AlexaDownloadRequiredViewProps {
  onDownloadAlexa(): void;
  onLoginWithAlexa(): void;
}

/** For phones without the Alexa app: offers to download it, or to log in without it. */
export function AlexaDownloadRequiredView(props: AlexaDownloadRequiredViewProps) {
  const { t } = useTranslation();
  return (
    <AlexaStatusViewContainer>
      <Paragraph text={t('setting:alexa_paragraph_app_not_installed')} />
      <Button text={t('setting:download_alexa')} onPress={props.onDownloadAlexa} />
      <Button text="Login with Alexa" onPress={props.onLoginWithAlexa} />
    </AlexaStatusViewContainer>
  );
}
