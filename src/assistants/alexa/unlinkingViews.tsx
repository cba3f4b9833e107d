/*
 * Shows a linked Alexa account and takes the user through unlinking it. The linked view leads to a
 * confirmation, which sends the request and moves on to success or failure; success offers linking
 * again, and failure leads back to the confirmation. The views hold no step of their own: the
 * confirmation writes the next status to the Alexa state, and the others give a target status to
 * their GoTo button.
 */
import { useTranslation } from 'react-i18next';
import { useApi } from '#/communication/cloud/api/ApiProvider';
import { Paragraph } from '#/ui/Paragraph';
import { useUserTask } from '#/ui/useUserTask';
import { AlexaConnectionBottomSheet } from './AlexaBottomSheet';
import { AlexaLinkingStatus } from './AlexaLinkingStatus';
import { useAlexaState } from './AlexaState';
import { AlexaStatusViewContainer, GoTo, LinkedAbilities, Outcome } from './AlexaStatusViewContainer';
import { keepLinked } from './alexaLinking';

export function AlexaAlreadyLinkedView() {
  const { t } = useTranslation();
  return (
    <AlexaStatusViewContainer>
      <Outcome text={t('setting:alexa_linked')} />
      <LinkedAbilities />
      <GoTo text={t('setting:alexa_unlink_button')} status={AlexaLinkingStatus.UnlinkConfirmation} />
    </AlexaStatusViewContainer>
  );
}

export function AlexaUnlinkConfirmationView() {
  const { t } = useTranslation();
  const { setAlexaLinkingStatus } = useAlexaState();
  const api = useApi();
  const { run: unlinkAlexa, isBusy } = useUserTask(async () => {
    // A rejected request becomes an answer without success, so thrown errors and those reported in
    // an answer both reach the error check below. If there is no answer, or one with neither
    // success nor an error, the status does not change and the sheet stays open.
    const answer = await api.unlinkAlexa().catch((error: unknown) => ({ success: false, error }));
    if (answer?.success) {
      keepLinked(false);
      setAlexaLinkingStatus(AlexaLinkingStatus.UnlinkSuccess);
    }
    if (answer?.error) setAlexaLinkingStatus(AlexaLinkingStatus.UnlinkError);
  });
  const cancelUnlink = () => {
    // What has been confirmed is on its way; a second request would be refused.
    if (!isBusy) setAlexaLinkingStatus(AlexaLinkingStatus.AlreadyLinked);
  };
  return (
    <AlexaStatusViewContainer>
      <Outcome text={t('setting:alexa_linked')} />
      <LinkedAbilities />
      <AlexaConnectionBottomSheet
        show
        headline={t('setting:alexa_unlink_button')}
        paragraph={t('setting:alexa_paragraph_unlink')}
        handleHide={cancelUnlink}
        handleConfirm={unlinkAlexa}
        isBusy={isBusy}
      />
    </AlexaStatusViewContainer>
  );
}

export function AlexaUnlinkSuccessView() {
  const { t } = useTranslation();
  return (
    <AlexaStatusViewContainer>
      <Outcome text={t('setting:alexa_unlinked_success')} />
      <Paragraph text={t('setting:alexa_what_is')} />
      <GoTo text={t('setting:alexa_app_connect')} status={AlexaLinkingStatus.LinkingPermission} />
    </AlexaStatusViewContainer>
  );
}

export function AlexaUnlinkFailView() {
  const { t } = useTranslation();
  return (
    <AlexaStatusViewContainer>
      <Outcome isTitle isFailure text={t('setting:alexa_error')} />
      <Paragraph text={t('setting:alexa_error_description')} />
      <GoTo text="Try again" status={AlexaLinkingStatus.UnlinkConfirmation} />
    </AlexaStatusViewContainer>
  );
}
