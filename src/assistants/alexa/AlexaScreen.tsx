import { useRoute } from '@react-navigation/native';
import { type ComponentType, useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { getIsAlexaLinked } from '#/core/appSlice';
import { getState } from '#/core/store/storeAccess';
import { TovraAlexa } from '#/icons';
import { onAppStateChange } from '#/platform/appState';
import { AssistantFrame } from '../AssistantFrame';
import { AlexaLinkingStatus } from './AlexaLinkingStatus';
import { AlexaStateProvider } from './AlexaState';
import { useAlexaLinkingParams, useAlexaStatusRefresher } from './alexaLinking';
import {
  AlexaDownloadedButLinkingRequiredView,
  AlexaLinkFailView,
  AlexaLinkingInProgressView,
  AlexaLinkingPermissionView,
  AlexaLinkingRequestFromAlexaAppView,
  AlexaLinkSuccessView,
} from './linkingViews';
import {
  AlexaAlreadyLinkedView,
  AlexaUnlinkConfirmationView,
  AlexaUnlinkFailView,
  AlexaUnlinkSuccessView,
} from './unlinkingViews';

declare module '#/core/navigation/navigation' {
  interface ScreenParams {
    /** Empty from the settings; a link brings its query. */
    SettingAlexa: Record<string, unknown> | undefined;
  }
}

const views: Record<AlexaLinkingStatus, ComponentType> = {
  AlreadyLinked: AlexaAlreadyLinkedView,
  LinkingRequired: AlexaDownloadedButLinkingRequiredView,
  LinkingPermission: AlexaLinkingPermissionView,
  LinkingInProgress: AlexaLinkingInProgressView,
  LinkingInProgressInAlexaApp: AlexaLinkingInProgressView,
  LinkingSuccess: AlexaLinkSuccessView,
  LinkingError: AlexaLinkFailView,
  UnlinkConfirmation: AlexaUnlinkConfirmationView,
  UnlinkSuccess: AlexaUnlinkSuccessView,
  UnlinkError: AlexaUnlinkFailView,
  LinkingRequestedFromAlexaApp: AlexaLinkingRequestFromAlexaAppView,
};

/** Links the user's account with Alexa, follows a linking and undoes it. */
export function AlexaScreen() {
  const { t } = useTranslation();
  const { params } = useRoute();
  const [status, setStatus] = useState<AlexaLinkingStatus>(() =>
    getIsAlexaLinked(getState()) ? AlexaLinkingStatus.AlreadyLinked : AlexaLinkingStatus.LinkingRequired,
  );
  const shown = useRef(status);
  shown.current = status;
  const { fetchStatus } = useAlexaStatusRefresher();
  const readParams = useAlexaLinkingParams();

  const refresh = async () => {
    const before = shown.current;
    const next = await fetchStatus();
    // Whoever has gone on meanwhile, or is being asked something, is not called back.
    if (next && shown.current === before) setStatus(next);
  };

  useEffect(() => {
    if (!params || Object.keys(params).length === 0) void refresh();
    else void readParams(params).then((next) => next && setStatus(next));
  }, [params]);

  useEffect(
    () =>
      onAppStateChange((state) => {
        const isBackFromAlexa = status === AlexaLinkingStatus.LinkingInProgressInAlexaApp;
        if (state === 'active' && (!params || isBackFromAlexa)) void refresh();
      }),
    [status, params],
  );

  const StatusView = views[status];
  return (
    <AlexaStateProvider alexaLinkingStatus={status} setAlexaLinkingStatus={setStatus}>
      <AssistantFrame name="Amazon Alexa" Picture={TovraAlexa} instructions={t('setting:alexa_faq_link')}>
        <StatusView />
      </AssistantFrame>
    </AlexaStateProvider>
  );
}
