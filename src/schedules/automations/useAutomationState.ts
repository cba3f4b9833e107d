import { useEffect } from 'react';
import { useConfigColorsAndTemperatures } from '#/control/lamps/useConfigColorsAndTemperatures';
import { generateLampInitialState, lampActions } from '../taskEditor/lampTaskState';
import type { TaskEditLocation, TaskEditParams } from '../taskEditor/taskEdit';
import { useTaskState } from '../taskEditor/useTaskState';

/** Which devices an automation's editor is about and what they do; it begins with the edited record. */
export function useAutomationState(location: TaskEditLocation, params: TaskEditParams) {
  const state = useTaskState(location, params);
  const { lampState, lampDispatch } = state;
  const { colors, temperatures } = useConfigColorsAndTemperatures();
  // Presets that arrive later may hold the colour of the edited record.
  useEffect(() => {
    if (lampState.colorId || lampState.temperatureId || lampState.sceneId) return;
    const { colorId, temperatureId } = generateLampInitialState(location, params, colors, temperatures);
    if (colorId) lampDispatch(lampActions.setColorId(colorId));
    else if (temperatureId) lampDispatch(lampActions.setTemperatureId(temperatureId));
  }, [colors, temperatures]);
  return state;
}

export type AutomationState = ReturnType<typeof useAutomationState>;
