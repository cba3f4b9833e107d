import { useRoute } from '@react-navigation/native';
import { type ComponentType, useEffect, useReducer, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { getIsAlexaLinked } from '#/core/appSlice';
import { getState } from '#/core/store/storeAccess';
import { TovraAlexa } from '#/icons';
import { onAppStateChange } from '#/platform/appState';
import { AssistantFrame } from '../AssistantFrame';
import { AlexaLinkingStatus } from './AlexaLinkingStatus';
import { AlexaStateProvider } from './AlexaState';
import { AlexaStatusView } from './AlexaStatusView';
import { useAlexaLinkingParams, useAlexaStatusRefresher } from './alexaLinking';
import {
  AuthorisationRequestSheet,
  type ConfirmationSheetProps,
  LinkingPermissionSheet,
  UnlinkSheet,
} from './confirmationSheets';

declare module '#/core/navigation/navigation' {
  interface ScreenParams {
    /** Empty from the settings; a link brings its query. */
    SettingAlexa: Record<string, unknown> | undefined;
  }
}

/** What some statuses ask on top of what they say. */
const sheets: Partial<Record<AlexaLinkingStatus, ComponentType<ConfirmationSheetProps>>> = {
  LinkingPermission: LinkingPermissionSheet,
  UnlinkConfirmation: UnlinkSheet,
  LinkingRequestedFromAlexaApp: AuthorisationRequestSheet,
};

/** Counts the steps, so that two visits to one status can be told apart. */
function useSteps() {
  const [at, setStatus] = useReducer(
    ({ step }: { step: number }, status: AlexaLinkingStatus) => ({ step: step + 1, status }),
    null,
    () => {
      const { AlreadyLinked, LinkingRequired } = AlexaLinkingStatus;
      return { step: 0, status: getIsAlexaLinked(getState()) ? AlreadyLinked : LinkingRequired };
    },
  );
  const latest = useRef(at);
  latest.current = at;
  return { ...at, latest, setStatus };
}

/** Links the user's account with Alexa, follows a linking and undoes it. */
export function AlexaScreen() {
  const { t } = useTranslation();
  const { params } = useRoute();
  const { status, step, latest, setStatus } = useSteps();
  const { fetchStatus } = useAlexaStatusRefresher();
  const readParams = useAlexaLinkingParams();

  const refresh = async () => {
    const before = latest.current;
    const next = await fetchStatus();
    // Whoever has gone on meanwhile, or is being asked something, is not called back.
    if (next && latest.current === before) setStatus(next);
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

  return (
    <AlexaStateProvider alexaLinkingStatus={status} setAlexaLinkingStatus={setStatus}>
      <AssistantFrame name="Amazon Alexa" Picture={TovraAlexa} instructions={t('setting:alexa_faq_link')}>
        <AlexaStatusView />
      </AssistantFrame>
      <LatestSheet Sheet={sheets[status]} step={step} />
    </AlexaStateProvider>
  );
}

/** The sheet of this step; an earlier one stays until it has slid away. */
function LatestSheet({ Sheet, step }: { Sheet?: ComponentType<ConfirmationSheetProps>; step: number }) {
  const latest = useRef({ Sheet, step });
  if (Sheet) latest.current = { Sheet, step };
  const shown = latest.current;
  return shown.Sheet && <shown.Sheet key={shown.step} isVisible={Sheet !== undefined} />;
}
