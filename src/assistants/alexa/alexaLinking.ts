import { useApi } from '#/communication/cloud/api/ApiProvider';
import { appActions, getIsAlexaLinked } from '#/core/appSlice';
import { logS } from '#/core/logging/log';
import { dispatch, getState } from '#/core/store/storeAccess';
import { openAddressWhenKnown } from '#/platform/links';
import { appInfos, useAppInstallChecker } from '../assistantApps';
import { AlexaLinkingStatus } from './AlexaLinkingStatus';
import { readLinkingParams } from './linkingParams';

/** What the app knows without asking the cloud. */
export const readStoredStatus = (): AlexaLinkingStatus =>
  getIsAlexaLinked(getState()) ? AlexaLinkingStatus.AlreadyLinked : AlexaLinkingStatus.LinkingRequired;

/** Counts the linkings and unlinkings: a status that was asked for before one is out of date. */
let changes = 0;

/** Keeps what a linking or an unlinking has led to. */
function keepLinked(isLinked: boolean): void {
  changes++;
  dispatch(appActions.setIsAlexaLinked(isLinked));
}

/** Asks the cloud whether the account is linked; without an answer everything stays as it is. */
export function useAlexaStatusRefresher() {
  const { getAlexaLinkingStatus } = useApi();
  const fetchStatus = async (): Promise<AlexaLinkingStatus | undefined> => {
    const before = changes;
    const answer = await getAlexaLinkingStatus().catch(() => undefined);
    if (!answer || changes !== before) return undefined;
    dispatch(appActions.setIsAlexaLinked(answer.accountLink?.status === 'LINKED'));
    return readStoredStatus();
  };
  return { fetchStatus };
}

/** Takes what a link has brought to the screen; completes with nothing when it says nothing. */
export function useAlexaLinkingParams() {
  const { loginWithAlexa } = useApi();

  async function handleAlexaConsent(consent: { code: string; state: string }) {
    logS('HANDLER FOUND', 'handleAlexaConsent');
    const answer = await loginWithAlexa({ code: consent.code, state: consent.state });
    if (answer?.status === 'success') {
      keepLinked(true);
      return AlexaLinkingStatus.LinkingSuccess;
    }
    // Anybody can send a consent: one that the cloud refuses says nothing about an older linking.
    return answer?.error ? AlexaLinkingStatus.LinkingError : undefined;
  }

  return async (params: unknown): Promise<AlexaLinkingStatus | undefined> => {
    const message = readLinkingParams(params);
    if (!message) return undefined;
    logS('ALEXA', 'schema detected:', message.schema);
    switch (message.schema) {
      case 'linkingReqFromAlexaAppParamsSchema':
        return AlexaLinkingStatus.LinkingRequestedFromAlexaApp;
      case 'linkingReqCancelledSchema':
        logS('HANDLER FOUND', 'handleLinkingReqCancelled');
        return readStoredStatus();
      default:
        return handleAlexaConsent(message.params);
    }
  };
}

/** Unlinks the account; completes with nothing when the user knows already that it was refused. */
export function useAlexaUnlinking() {
  const { unlinkAlexa } = useApi();
  const { fetchStatus } = useAlexaStatusRefresher();
  return async (): Promise<AlexaLinkingStatus | undefined> => {
    const { LinkingRequired, UnlinkSuccess, UnlinkError } = AlexaLinkingStatus;
    const answer = await unlinkAlexa().catch((error: unknown) => ({ success: false, error }));
    if (answer?.success) keepLinked(false);
    if (!answer?.error) return answer?.success ? UnlinkSuccess : undefined;
    // The cloud may have done it all the same, and its answer was lost or came too late.
    return (await fetchStatus()) === LinkingRequired ? UnlinkSuccess : UnlinkError;
  };
}

/** Opens the consent page, in the Alexa app where there is one; completes with whether it has opened. */
export function useAlexaLinkingUrl() {
  const { getAlexaLinkingUrls } = useApi();
  const { isInstalled } = useAppInstallChecker(appInfos.alexa);
  const openAlexaUrl = (isStillWanted: () => boolean): Promise<boolean> =>
    openAddressWhenKnown(async () => {
      const urls = await getAlexaLinkingUrls();
      return isStillWanted() ? (isInstalled ? urls?.url : urls?.fallbackUrl) : undefined;
    });
  return { openAlexaUrl };
}
