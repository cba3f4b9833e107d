import { useTranslation } from 'react-i18next';
import { TovraGoogle } from '#/icons';
import { Button } from '#/ui/Button';
import { Paragraph } from '#/ui/Paragraph';
import { AssistantFrame } from './AssistantFrame';
import { appInfos, openStorePage, useAppInstallChecker } from './assistantApps';

/** Explains how to link the account, which is done in the Google Assistant app. */
export function GoogleAssistantScreen() {
  const { t } = useTranslation();
  const { isInstalled } = useAppInstallChecker(appInfos.google_assistant);
  const downloadGoogleAssistant = () => void openStorePage(appInfos.google_assistant).catch(() => {});
  return (
    <AssistantFrame name="Google Assistant" Picture={TovraGoogle} instructions={t('setting:google_faq_link')}>
      {isInstalled ? (
        <Paragraph text={t('setting:google_instructions')} />
      ) : (
        <>
          <Paragraph text={t('setting:google_assistant_paragraph_app_not_installed')} />
          <Button text={t('setting:download_google_assistant')} onPress={downloadGoogleAssistant} />
        </>
      )}
    </AssistantFrame>
  );
}
