import { useApi } from '#/communication/cloud/api/ApiProvider';
import { appActions } from '#/core/appSlice';
import { logS } from '#/core/logging/log';
import { dispatch } from '#/core/store/storeAccess';
import { openAddressWhenKnown } from '#/platform/links';
import { appInfos, useAppInstallChecker } from '../assistantApps';
import { AlexaLinkingStatus } from './AlexaLinkingStatus';
import { readLinkingParams } from './linkingParams';

/** Counts the linkings and unlinkings: a status that was asked for before one is out of date. */
let changes = 0;

/** Keeps what a linking or an unlinking has led to. */
export function keepLinked(isLinked: boolean): void {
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
    const isLinked = answer.accountLink?.status === 'LINKED';
    dispatch(appActions.setIsAlexaLinked(isLinked));
    return isLinked ? AlexaLinkingStatus.AlreadyLinked : AlexaLinkingStatus.LinkingRequired;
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
    if (!answer?.error) return undefined;
    keepLinked(false);
    return AlexaLinkingStatus.LinkingError;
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
        return AlexaLinkingStatus.LinkingRequired;
      default:
        return handleAlexaConsent(message.params);
    }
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
