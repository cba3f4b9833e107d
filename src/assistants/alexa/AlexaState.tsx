/*
 * Shares the linking status that AlexaScreen holds with the views and sheets below it, and adds
 * whether the Alexa app is installed. The provider keeps no status of its own: a status set by a
 * consumer goes up to the screen's reducer and comes back as a new prop. The context isn't
 * exported, so consumers read it through useAlexaState.
 */
import { createContext, type ReactNode, useContext, useMemo } from 'react';
import { appInfos, useAppInstallChecker } from '../assistantApps';
import type { AlexaLinkingStatus } from './AlexaLinkingStatus';

interface StatusOfScreen {
  alexaLinkingStatus: AlexaLinkingStatus;
  setAlexaLinkingStatus(status: AlexaLinkingStatus): void;
  /** Requests the status from the cloud. The response is ignored if the status has changed in the meantime. */
  refreshAlexaLinkingStatus(): Promise<void>;
}

interface AlexaState extends StatusOfScreen {
  isAlexaAppInstalled: boolean;
  checkAlexaInstallation(): void;
}

/**
 * Null marks a missing provider, which lets useAlexaState throw a clear error instead of returning
 * a made-up status.
 */
const AlexaStateContext = createContext<AlexaState | null>(null);

export function AlexaStateProvider(props: StatusOfScreen & { children: ReactNode }) {
  const { children, alexaLinkingStatus, setAlexaLinkingStatus, refreshAlexaLinkingStatus } = props;
  const { isInstalled, check } = useAppInstallChecker(appInfos.alexa);
  // Consumers render again when they get a new object, so the same one is kept until one of its
  // five values changes.
  const state = useMemo(
    () => ({
      alexaLinkingStatus,
      setAlexaLinkingStatus,
      refreshAlexaLinkingStatus,
      isAlexaAppInstalled: isInstalled,
      checkAlexaInstallation: check,
    }),
    [alexaLinkingStatus, setAlexaLinkingStatus, refreshAlexaLinkingStatus, isInstalled, check],
  );
  return <AlexaStateContext.Provider value={state}>{children}</AlexaStateContext.Provider>;
}

export function useAlexaState(): AlexaState {
  const state = useContext(AlexaStateContext);
  if (!state) throw new Error('useAlexaState must be used within AlexaStateProvider');
  return state;
}
