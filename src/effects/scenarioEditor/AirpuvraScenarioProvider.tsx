import { createContext, type ReactNode, useContext, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { getState } from '#/core/store/storeAccess';
import { phasesToCommands } from '#/devices/effects/airPuvraScenarios';
import {
  convertAirPuvraScenarioCommand,
  SCENE_COMMAND_LENGTH_LIMIT,
  type ScenarioPhase,
} from '#/devices/effects/effectCommands';
import { getEffectById } from '#/devices/effects/effectsSlice';
import { RunningModes } from '#/devices/effects/runningModes';
import { AlertType, useAlert } from '#/ui/alerts/AlertProvider';

type NewPhase = Omit<ScenarioPhase, 'key'>;
export const initialScenarioEvent: NewPhase = { runningMode: RunningModes.LEVEL_2, duration: 10 };

const createPhase = ({ runningMode, duration }: NewPhase): ScenarioPhase => ({
  runningMode,
  duration,
  key: crypto.randomUUID(),
});

interface ScenarioContextValue {
  scenarioEvents: readonly ScenarioPhase[];
  setScenarioEvents(phases: readonly ScenarioPhase[]): void;
}

const AirpuvraScenarioContext = createContext<ScenarioContextValue>({
  scenarioEvents: [],
  setScenarioEvents: () => {},
});

interface AirpuvraScenarioProviderProps {
  /** Missing for a new scenario. */
  scenarioId?: number;
  children: ReactNode;
}

/** Holds the phases of a scenario while it is being edited. Changes in the store in the meantime don't affect them. */
export function AirpuvraScenarioProvider({ scenarioId, children }: AirpuvraScenarioProviderProps) {
  const [scenarioEvents, setScenarioEvents] = useState<readonly ScenarioPhase[]>(() => {
    const stored = convertAirPuvraScenarioCommand(getEffectById(scenarioId)(getState()));
    return stored?.length ? stored : [createPhase(initialScenarioEvent)];
  });
  return (
    <AirpuvraScenarioContext value={{ scenarioEvents, setScenarioEvents }}>
      {children}
    </AirpuvraScenarioContext>
  );
}

export const useScenarioEvents = () => useContext(AirpuvraScenarioContext);

/** Returns a function that appends a copy of a phase, or shows a warning if the scenario would be too long. */
export function useAddPhase(): (phase: NewPhase) => void {
  const { t } = useTranslation();
  const { show } = useAlert();
  const { scenarioEvents, setScenarioEvents } = useScenarioEvents();
  return (phase) => {
    if (phasesToCommands(scenarioEvents).length < SCENE_COMMAND_LENGTH_LIMIT)
      setScenarioEvents([...scenarioEvents, createPhase(phase)]);
    else show({ title: t('scene:warning:title'), message: t('scene:warning:message'), type: AlertType.WARN });
  };
}
