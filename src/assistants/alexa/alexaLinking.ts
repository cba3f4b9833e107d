import { useApi } from '#/communication/cloud/api/ApiProvider';
import { appActions, getIsAlexaLinked } from '#/core/appSlice';
import { logS } from '#/core/logging/log';
import { dispatch, getState } from '#/core/store/storeAccess';
import { openAddressWhenKnown } from '#/platform/links';
import { appInfos, useAppInstallChecker } from '../assistantApps';
import { AlexaLinkingStatus } from './AlexaLinkingStatus';
import { readLinkingParams } from './linkingParams';

export const readStoredStatus = (): AlexaLinkingStatus =>
  getIsAlexaLinked(getState()) ? AlexaLinkingStatus.AlreadyLinked : AlexaLinkingStatus.LinkingRequired;

/** Counts linkings and unlinkings. If this changes while a status is being fetched, that status is out of date. */
let changes = 0;

/** Stores whether the account is linked, after it was linked or unlinked. */
function storeLinked(isLinked: boolean): void {
  changes++;
  dispatch(appActions.setIsAlexaLinked(isLinked));
}

/** Returns `fetchStatus`, which updates the stored status if the cloud responds. */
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

/**
 * Returns a function that handles the parameters of a link that has opened the screen. It resolves to the new status,
 * or to undefined if the parameters don't change the status.
 */
export function useAlexaLinkingParams() {
  const { loginWithAlexa } = useApi();

  async function handleAlexaConsent(consent: { code: string; state: string }) {
    logS('HANDLER FOUND', 'handleAlexaConsent');
    const answer = await loginWithAlexa({ code: consent.code, state: consent.state });
    if (answer?.status === 'success') {
      storeLinked(true);
      return AlexaLinkingStatus.LinkingSuccess;
    }
    // A refused code doesn't mean that the account is unlinked. Any page can open this screen with a made-up code.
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

/**
 * Returns a function that unlinks the account. It resolves to undefined if the cloud has refused this and the user has
 * already seen an alert.
 */
export function useAlexaUnlinking() {
  const { unlinkAlexa } = useApi();
  const { fetchStatus } = useAlexaStatusRefresher();
  return async (): Promise<AlexaLinkingStatus | undefined> => {
    const { LinkingRequired, UnlinkSuccess, UnlinkError } = AlexaLinkingStatus;
    const answer = await unlinkAlexa().catch((error: unknown) => ({ success: false, error }));
    if (answer?.success) storeLinked(false);
    if (!answer?.error) return answer?.success ? UnlinkSuccess : undefined;
    // The cloud may have unlinked the account although its response was lost or late.
    return (await fetchStatus()) === LinkingRequired ? UnlinkSuccess : UnlinkError;
  };
}

/**
 * Returns `openAlexaUrl`, which opens the consent page, in the Alexa app if it is installed. It resolves to whether the
 * page has opened.
 */
export function useAlexaLinkingUrl() {
  const { getAlexaLinkingUrls } = useApi();
  const { isInstalled } = useAppInstallChecker(appInfos.alexa);
  const openAlexaUrl = (isStillNeeded: () => boolean): Promise<boolean> =>
    openAddressWhenKnown(async () => {
      const urls = await getAlexaLinkingUrls();
      return isStillNeeded() ? (isInstalled ? urls?.url : urls?.fallbackUrl) : undefined;
    });
  return { openAlexaUrl };
}
