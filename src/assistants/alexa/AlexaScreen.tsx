import { useRoute } from '@react-navigation/native';
import { type ComponentType, useEffect, useReducer, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { TovraAlexa } from '#/icons';
import { onAppStateChange } from '#/platform/appState';
import { AssistantFrame } from '../AssistantFrame';
import { AlexaLinkingStatus } from './AlexaLinkingStatus';
import { AlexaStateProvider } from './AlexaState';
import { AlexaStatusView } from './AlexaStatusView';
import { readStoredStatus, useAlexaLinkingParams, useAlexaStatusRefresher } from './alexaLinking';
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

/** What the user waits for may never come: without word of the cloud, the screen goes back to what it knew. */
const waiting: ReadonlySet<AlexaLinkingStatus> = new Set([
  AlexaLinkingStatus.LinkingInProgress,
  AlexaLinkingStatus.LinkingInProgressInAlexaApp,
]);

/** Counts the steps, so that two visits to one status can be told apart. */
function useSteps() {
  const [at, setStatus] = useReducer(
    ({ step }: { step: number }, status: AlexaLinkingStatus) => ({ step: step + 1, status }),
    null,
    () => ({ step: 0, status: readStoredStatus() }),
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

  /** A consent is being handed over, and will say more than the cloud does at this moment. */
  const isTaking = useRef(false);

  const refresh = async () => {
    const before = latest.current;
    if (sheets[before.status]) return;
    const known = await fetchStatus();
    const next = known ?? (waiting.has(before.status) ? readStoredStatus() : undefined);
    // Whoever has gone on meanwhile, or is being asked something, is not called back.
    if (next && latest.current === before && !isTaking.current) setStatus(next);
  };

  const take = async (given: object) => {
    isTaking.current = true;
    const next = await readParams(given);
    isTaking.current = false;
    if (next) setStatus(next);
  };

  useEffect(() => {
    void (params && Object.keys(params).length > 0 ? take(params) : refresh());
  }, [params]);

  useEffect(
    () =>
      onAppStateChange((state) => {
        if (state === 'active' && (!params || waiting.has(status))) void refresh();
      }),
    [status, params],
  );

  return (
    <AlexaStateProvider
      alexaLinkingStatus={status}
      setAlexaLinkingStatus={setStatus}
      refreshAlexaLinkingStatus={refresh}
    >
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
