/*
 * Asks the three questions that AlexaScreen lays over the status view: whether to link, to unlink,
 * or to grant a request from the Alexa app. Each sheet gives its texts and handlers to the same
 * bottom sheet and runs the confirmation as a user task. An answer changes the screen's status,
 * which in turn hides the sheet. A hidden sheet stays mounted while it slides away, so a task must
 * ask isShown after waiting, before it sets a status.
 */
import { useRoute } from '@react-navigation/native';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useApi } from '#/communication/cloud/api/ApiProvider';
import { logS, warnS } from '#/core/logging/log';
import { openAddress, openAddressWhenKnown } from '#/platform/links';
import { useUserTask } from '#/ui/useUserTask';
import { AlexaConnectionBottomSheet } from './AlexaBottomSheet';
import { AlexaLinkingStatus } from './AlexaLinkingStatus';
import { useAlexaState } from './AlexaState';
import { readStoredStatus, useAlexaLinkingUrl, useAlexaUnlinking } from './alexaLinking';
import { buildAlexaLinkingUrl } from './buildAlexaLinkingUrl';
import { readLinkingParams } from './linkingParams';
import { OAuthErrorDescriptions, OAuthErrorResponse } from './oauthErrors';
import { useIsShown } from './useIsShown';

export interface ConfirmationSheetProps {
  /** Once this is false, the sheet slides away, and the results of its unfinished requests are ignored. */
  isVisible: boolean;
}

/**
 * Only sends the user to the consent page. Whether the account was linked is learnt later, from a
 * deep link or from the cloud.
 */
export function LinkingPermissionSheet({ isVisible }: ConfirmationSheetProps) {
  const { t } = useTranslation();
  const { isAlexaAppInstalled, setAlexaLinkingStatus } = useAlexaState();
  const { openAlexaUrl } = useAlexaLinkingUrl();
  const isShown = useIsShown(isVisible);
  const { run: handleConfirmAlexaLinking, isBusy } = useUserTask(async () => {
    // openAlexaUrl asks isShown once it has the addresses, so the page doesn't open if the user
    // has closed the sheet by then.
    const hasOpened = await openAlexaUrl(isShown).catch((error) => {
      warnS('ALEXA', 'The consent page did not open', error);
      return false;
    });
    const { LinkingInProgress, LinkingRequired } = AlexaLinkingStatus;
    // If the page didn't open, nothing will come back from it, so the user returns to the start
    // and can try again.
    if (isShown()) setAlexaLinkingStatus(hasOpened ? LinkingInProgress : LinkingRequired);
  });
  return (
    <AlexaConnectionBottomSheet
      show={isVisible}
      headline={t('setting:add_alexa')}
      paragraph={t(
        isAlexaAppInstalled ? 'setting:alexa_paragraph_no_account' : 'setting:alexa_confirm_linking_on_web',
      )}
      handleHide={() => setAlexaLinkingStatus(AlexaLinkingStatus.LinkingRequired)}
      handleConfirm={handleConfirmAlexaLinking}
      isBusy={isBusy}
    />
  );
}

/**
 * Closing this sheet doesn't stop an unlinking that is already under way, so its result matters
 * even when the sheet is gone.
 */
export function UnlinkSheet({ isVisible }: ConfirmationSheetProps) {
  const { t } = useTranslation();
  const { setAlexaLinkingStatus, refreshAlexaLinkingStatus } = useAlexaState();
  const unlink = useAlexaUnlinking();
  const isShown = useIsShown(isVisible);
  const { run: unlinkAlexa, isBusy } = useUserTask(async () => {
    // The outcome is undefined if the cloud has refused and an alert was shown. The status then
    // stays as it is, and the sheet stays open for another attempt.
    const outcome = await unlink();
    // If the user has closed the sheet in the meantime, the screen must still show the new linking status.
    if (!isShown()) await refreshAlexaLinkingStatus();
    else if (outcome) setAlexaLinkingStatus(outcome);
  });
  // Hiding the sheet returns to the stored status rather than to a fixed one, because the
  // unlinking may have been stored just before.
  return (
    <AlexaConnectionBottomSheet
      show={isVisible}
      headline={t('setting:alexa_unlink_button')}
      paragraph={t('setting:alexa_paragraph_unlink')}
      handleHide={() => setAlexaLinkingStatus(readStoredStatus())}
      handleConfirm={unlinkAlexa}
      isBusy={isBusy}
    />
  );
}

/** Asks the user about a request from the Alexa app, which waits for an answer and gets exactly one. */
export function AuthorisationRequestSheet({ isVisible }: ConfirmationSheetProps) {
  const { t } = useTranslation();
  const { setAlexaLinkingStatus } = useAlexaState();
  const { getAlexaLinkingCode } = useApi();
  const { params } = useRoute();
  // Keeps this request, because another link may replace the parameters while the question is open.
  const [{ baseUrl, state }] = useState(() => {
    const request = readLinkingParams(params);
    // Without a valid request there is no address to answer to. The empty baseUrl then keeps both
    // confirm and decline from opening anything.
    if (request?.schema !== 'linkingReqFromAlexaAppParamsSchema') return { baseUrl: '', state: '' };
    return { baseUrl: request.params.redirect_uri, state: request.params.state };
  });
  const isShown = useIsShown(isVisible);

  const { run: confirm, isBusy } = useUserTask(async () => {
    const hasOpened = await openAddressWhenKnown(async () => {
      const answer = await getAlexaLinkingCode();
      const code = answer?.success ? answer.code : undefined;
      // isShown is asked after the wait for the code. If the user has declined in the meantime,
      // the refusal was already sent, and a code must not follow it.
      if (typeof code !== 'string' || !code || !baseUrl || !isShown()) return undefined;
      // The state goes back unchanged, as OAuth requires, so that Alexa can match the answer to
      // its request. A baseUrl ending in "back?a=1" becomes "back?a=1&code=…&state=…&source=app".
      return buildAlexaLinkingUrl({ baseUrl, queries: { code, state, source: 'app' } });
    }).catch((error) => warnS('ALEXA', 'Could not answer the request from the Alexa app', error));
    // This is a waiting status: when the user comes back to the app, the screen asks the cloud,
    // and falls back to the stored status if it learns nothing new.
    if (hasOpened && isShown()) setAlexaLinkingStatus(AlexaLinkingStatus.LinkingInProgressInAlexaApp);
  });

  const decline = () => {
    logS('ALEXA', 'USER CANCELED');
    // Comes before the check of baseUrl, so the sheet closes even if there is nobody to answer.
    // The status is read from the store because a request can also arrive while the account is
    // linked.
    setAlexaLinkingStatus(readStoredStatus());
    if (!baseUrl) return;
    const { ACCESS_DENIED: error } = OAuthErrorResponse;
    const queries = { error, state, error_description: OAuthErrorDescriptions[error] };
    openAddress(buildAlexaLinkingUrl({ baseUrl, queries })).catch((failure) => warnS('ALEXA', failure));
  };

  return (
    <AlexaConnectionBottomSheet
      show={isVisible}
      headline={t('setting:add_alexa')}
      paragraph={t('setting:alexa_confirm_linking')}
      handleHide={decline}
      handleConfirm={confirm}
      isBusy={isBusy}
    />
  );
}
