import { useEffect } from 'react';
import { useConfigColorsAndTemperatures } from '#/control/lamps/useConfigColorsAndTemperatures';
import { generateLampInitialState, lampActions } from '../taskEditor/lampTaskState';
import type { TaskEditLocation, TaskEditParams } from '../taskEditor/taskEdit';
import { useTaskState } from '../taskEditor/useTaskState';

/**
 * Returns the state of an automation's editor: the chosen devices, and what they do. It starts with the values of the
 * edited trigger, action or condition.
 */
export function useAutomationState(location: TaskEditLocation, params: TaskEditParams) {
  const state = useTaskState(location, params);
  const { lampState, lampDispatch } = state;
  const { colors, temperatures } = useConfigColorsAndTemperatures();
  // Colour presets may load after the editor has opened. The preset with the saved colour or white is then selected.
  useEffect(() => {
    if (lampState.colorId || lampState.temperatureId || lampState.sceneId) return;
    const { colorId, temperatureId } = generateLampInitialState(location, params, colors, temperatures);
    if (colorId) lampDispatch(lampActions.setColorId(colorId));
    else if (temperatureId) lampDispatch(lampActions.setTemperatureId(temperatureId));
  }, [colors, temperatures]);
  return state;
}

export type AutomationState = ReturnType<typeof useAutomationState>;
