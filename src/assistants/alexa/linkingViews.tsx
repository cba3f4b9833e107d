/*
 * Lays out a whole view for each of several stages of linking, with the explanation, the outcome
 * and the next step. Two of the views contain a confirmation sheet, and there the work is done: a
 * user task fetches an address, opens it and then sets the status that fits the result. Their
 * sheets have a fixed `show`, so the parent has to replace the view when the status changes. After
 * a wait, the tasks ask isShown before they set a status, so that a late result doesn't overwrite
 * a newer one.
 */
import { useRoute } from '@react-navigation/native';
import { useTranslation } from 'react-i18next';
import { useApi } from '#/communication/cloud/api/ApiProvider';
import { logS, warnS } from '#/core/logging/log';
import { openAddress, openAddressWhenKnown } from '#/platform/links';
import { Button } from '#/ui/Button';
import { Paragraph } from '#/ui/Paragraph';
import { useUserTask } from '#/ui/useUserTask';
import { AlexaConnectionBottomSheet } from './AlexaBottomSheet';
import { AlexaLinkingStatus } from './AlexaLinkingStatus';
import { useAlexaState } from './AlexaState';
import { AlexaStatusViewContainer, GoTo, LinkedAbilities, Outcome } from './AlexaStatusViewContainer';
import { useAlexaLinkingUrl } from './alexaLinking';
import { buildAlexaLinkingUrl } from './buildAlexaLinkingUrl';
import { readLinkingParams } from './linkingParams';
import { OAuthErrorDescriptions, OAuthErrorResponse } from './oauthErrors';
import { useIsShown } from './useIsShown';

/**
 * Offers the first step only. The text and the button are the same whether or not the Alexa app is
 * installed, as this view doesn't check.
 */
export function AlexaDownloadedButLinkingRequiredView() {
  const { t } = useTranslation();
  return (
    <AlexaStatusViewContainer>
      <Paragraph text={t('setting:alexa_what_is')} />
      <GoTo text={t('setting:alexa_app_connect')} status={AlexaLinkingStatus.LinkingPermission} />
    </AlexaStatusViewContainer>
  );
}

/**
 * Asks for permission before the app is left for Alexa's consent page. Hiding the sheet leads back
 * to LinkingRequired without a request to the cloud.
 */
export function AlexaLinkingPermissionView() {
  const { t } = useTranslation();
  const { isAlexaAppInstalled, setAlexaLinkingStatus } = useAlexaState();
  const { openAlexaUrl } = useAlexaLinkingUrl();
  const isShown = useIsShown();
  const { run: handleConfirmAlexaLinking, isBusy } = useUserTask(async () => {
    // Passes isShown on, because fetching the addresses takes time. If the view has gone by then,
    // openAlexaUrl supplies no address. An error counts as a page that didn't open.
    const hasOpened = await openAlexaUrl(isShown).catch((error) => {
      warnS('ALEXA', 'The consent page did not open', error);
      return false;
    });
    const { LinkingInProgress, LinkingRequired } = AlexaLinkingStatus;
    // A page that opened leads to LinkingInProgress, and false, from a failure or a missing
    // address, leads to LinkingRequired. If the view is no longer shown, the status is left alone.
    if (isShown()) setAlexaLinkingStatus(hasOpened ? LinkingInProgress : LinkingRequired);
  });
  // The paragraph depends on the installed app just as the address does: openAlexaUrl picks `url`
  // if the app is there, and `fallbackUrl` otherwise.
  return (
    <AlexaStatusViewContainer>
      <Paragraph text={t('setting:alexa_what_is')} />
      <AlexaConnectionBottomSheet
        show
        headline={t('setting:add_alexa')}
        paragraph={
          isAlexaAppInstalled
            ? t('setting:alexa_paragraph_no_account')
            : 'Tap Confirm to link your account with Alexa. Once you are connected, you can control your devices via Alexa.'
        }
        handleHide={() => setAlexaLinkingStatus(AlexaLinkingStatus.LinkingRequired)}
        handleConfirm={handleConfirmAlexaLinking}
        isBusy={isBusy}
      />
    </AlexaStatusViewContainer>
  );
}

/** The user is at Alexa's, in whichever direction the linking goes. */
export function AlexaLinkingInProgressView() {
  // The button has no handler and only shows that something is going on. The view therefore ends
  // when the status is changed from elsewhere.
  const { t } = useTranslation();
  return (
    <AlexaStatusViewContainer>
      <Paragraph center text={t('setting:alexa_linking_in_progress')} />
      <Paragraph text={t('setting:alexa_linking_in_progress_user_friendly')} />
      <Button loading />
    </AlexaStatusViewContainer>
  );
}

/**
 * Offers unlinking right after the success, but by way of UnlinkConfirmation, so a single tap
 * doesn't undo the linking.
 */
export function AlexaLinkSuccessView() {
  const { t } = useTranslation();
  return (
    <AlexaStatusViewContainer>
      <Outcome isTitle text={t('congratulation:headline')} />
      <Outcome text={t('setting:alexa_connected_success')} />
      <LinkedAbilities />
      <GoTo text={t('setting:alexa_unlink_button')} status={AlexaLinkingStatus.UnlinkConfirmation} />
    </AlexaStatusViewContainer>
  );
}

/**
 * Leads back to the permission step instead of repeating the failed request. Confirming there
 * fetches the addresses again and starts with a new consent.
 */
export function AlexaLinkFailView() {
  const { t } = useTranslation();
  return (
    <AlexaStatusViewContainer>
      <Outcome isTitle isFailure text={t('setting:alexa_error')} />
      <Paragraph text={t('setting:alexa_error_description')} />
      <GoTo text={t('setting:alexa_app_connect')} status={AlexaLinkingStatus.LinkingPermission} />
    </AlexaStatusViewContainer>
  );
}

/** The Alexa app waits for an answer to its request, and gets exactly one. */
export function AlexaLinkingRequestFromAlexaAppView() {
  const { t } = useTranslation();
  const { setAlexaLinkingStatus } = useAlexaState();
  const { getAlexaLinkingCode } = useApi();
  const request = readLinkingParams(useRoute().params);
  // A redirect_uri gets here only if readLinkingParams has matched its origin against the allowed
  // ones. For other messages, or none, the defaults apply, and an empty baseUrl means that no
  // answer can be sent.
  const { redirect_uri: baseUrl = '', state = '' } =
    request?.schema === 'linkingReqFromAlexaAppParamsSchema' ? request.params : {};
  const isShown = useIsShown();

  const { run: confirm, isBusy } = useUserTask(async () => {
    // Takes a function instead of an address, because the address contains a code that the cloud
    // must issue first.
    const hasOpened = await openAddressWhenKnown(async () => {
      const answer = await getAlexaLinkingCode();
      const code = answer?.success ? answer.code : undefined;
      // Each of these conditions leads to undefined, which means that there is no address to open.
      // isShown has to come after the wait, as the user may have left the view while the code was
      // on its way.
      if (typeof code !== 'string' || !code || !baseUrl || !isShown()) return undefined;
      // With the code "c1", the state "s1" and a baseUrl without a query, this appends
      // "?code=c1&state=s1&source=app".
      return buildAlexaLinkingUrl({ baseUrl, queries: { code, state, source: 'app' } });
    }).catch((error) => warnS('ALEXA', 'The Alexa app got no answer', error));
    if (hasOpened && isShown()) setAlexaLinkingStatus(AlexaLinkingStatus.LinkingInProgressInAlexaApp);
  });

  const decline = () => {
    logS('ALEXA', 'USER CANCELED');
    if (!baseUrl) return;
    const { ACCESS_DENIED: error } = OAuthErrorResponse;
    // A refusal has the same form as a consent, but carries an error and its description in place
    // of the code. The state is included here too, because Alexa needs it to recognise its
    // request.
    const queries = { error, state, error_description: OAuthErrorDescriptions[error] };
    // Isn't awaited, so the status changes at once. If the address doesn't open, this is logged
    // and the user isn't held up.
    openAddress(buildAlexaLinkingUrl({ baseUrl, queries })).catch((failure) => warnS('ALEXA', failure));
    setAlexaLinkingStatus(AlexaLinkingStatus.LinkingRequired);
  };

  return (
    <AlexaStatusViewContainer>
      <Paragraph text={t('setting:alexa_what_is')} />
      <AlexaConnectionBottomSheet
        show
        headline={t('setting:add_alexa')}
        paragraph="Tap Confirm to link your account with Alexa."
        handleHide={decline}
        handleConfirm={confirm}
        isBusy={isBusy}
      />
    </AlexaStatusViewContainer>
  );
}
