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
    /** The query of the deep link that opened the screen, or {} if it was opened from the settings. */
    SettingAlexa: Record<string, unknown> | undefined;
  }
}

const sheets: Partial<Record<AlexaLinkingStatus, ComponentType<ConfirmationSheetProps>>> = {
  LinkingPermission: LinkingPermissionSheet,
  UnlinkConfirmation: UnlinkSheet,
  LinkingRequestedFromAlexaApp: AuthorisationRequestSheet,
};

/**
 * Statuses in which the user waits for something that may never come. If the cloud reports nothing new, the screen
 * returns to the last known status.
 */
const waiting: ReadonlySet<AlexaLinkingStatus> = new Set([
  AlexaLinkingStatus.LinkingInProgress,
  AlexaLinkingStatus.LinkingInProgressInAlexaApp,
]);

/** Returns the current status with a step number, which distinguishes two visits to the same status. */
function useSteps() {
  const [position, setStatus] = useReducer(
    ({ step }: { step: number }, status: AlexaLinkingStatus) => ({ step: step + 1, status }),
    null,
    () => ({ step: 0, status: readStoredStatus() }),
  );
  const latest = useRef(position);
  latest.current = position;
  return { ...position, latest, setStatus };
}

export function AlexaScreen() {
  const { t } = useTranslation();
  const { params } = useRoute();
  const { status, step, latest, setStatus } = useSteps();
  const { fetchStatus } = useAlexaStatusRefresher();
  const readParams = useAlexaLinkingParams();

  /** Whether a deep link is being handled. Its result will be newer than the status that the cloud reports now. */
  const isHandlingLink = useRef(false);

  const refresh = async () => {
    const before = latest.current;
    if (sheets[before.status]) return;
    const known = await fetchStatus();
    const next = known ?? (waiting.has(before.status) ? readStoredStatus() : undefined);
    // Ignores the cloud's status if the shown status has changed in the meantime, or while a deep link is handled.
    if (next && latest.current === before && !isHandlingLink.current) setStatus(next);
  };

  const handleLink = async (linkParams: object) => {
    isHandlingLink.current = true;
    const next = await readParams(linkParams);
    isHandlingLink.current = false;
    if (next) setStatus(next);
  };

  useEffect(() => {
    void (params && Object.keys(params).length > 0 ? handleLink(params) : refresh());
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

/** Renders the sheet of the current step. An earlier sheet stays until it has slid away. */
function LatestSheet({ Sheet, step }: { Sheet?: ComponentType<ConfirmationSheetProps>; step: number }) {
  const latest = useRef({ Sheet, step });
  if (Sheet) latest.current = { Sheet, step };
  const shown = latest.current;
  return shown.Sheet && <shown.Sheet key={shown.step} isVisible={Sheet !== undefined} />;
}
