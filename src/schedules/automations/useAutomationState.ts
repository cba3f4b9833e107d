import { useEffect, useReducer } from 'react';
import { useConfigColorsAndTemperatures } from '#/control/lamps/useConfigColorsAndTemperatures';
import { getState } from '#/core/store/storeAccess';
import { getDeviceGroups } from '#/devices/deviceGroupsSlice';
import { getDevices } from '#/devices/devicesSlice';
import { getRooms } from '#/devices/roomsSlice';
import { airPuvraReducer, generateAirPuvraInitialState } from '../taskEditor/airPuvraTaskState';
import { entityReducer, generateEntityInitialState } from '../taskEditor/entitySelectionState';
import { generateLampInitialState, lampActions, lampReducer } from '../taskEditor/lampTaskState';
import type { TaskEditLocation, TaskEditParams } from '../taskEditor/taskEdit';
import { generateVacuumInitialState, vacuumCleanerReducer } from '../taskEditor/vacuumTaskState';

/** Which devices an automation's editor is about and what they do; it begins with the edited record. */
export function useAutomationState(location: TaskEditLocation, params: TaskEditParams) {
  const { colors, temperatures } = useConfigColorsAndTemperatures();
  const [lampState, lampDispatch] = useReducer(lampReducer, params, () =>
    generateLampInitialState(location, params, colors, temperatures),
  );
  const [vacuumCleanerState, vacuumCleanerDispatch] = useReducer(vacuumCleanerReducer, params, () =>
    generateVacuumInitialState(location, params),
  );
  const [airPuvraState, airPuvraDispatch] = useReducer(airPuvraReducer, params, () =>
    generateAirPuvraInitialState(location, params),
  );
  const [entityState, entityDispatch] = useReducer(entityReducer, params, () => {
    const state = getState();
    const home = { devices: getDevices(state), deviceGroups: getDeviceGroups(state), rooms: getRooms(state) };
    return generateEntityInitialState(location, home, params);
  });
  // Presets that arrive later may hold the colour of the edited record.
  useEffect(() => {
    if (lampState.colorId || lampState.temperatureId || lampState.sceneId) return;
    const { colorId, temperatureId } = generateLampInitialState(location, params, colors, temperatures);
    if (colorId) lampDispatch(lampActions.setColorId(colorId));
    else if (temperatureId) lampDispatch(lampActions.setTemperatureId(temperatureId));
  }, [colors, temperatures]);
  return {
    lampState,
    lampDispatch,
    vacuumCleanerState,
    vacuumCleanerDispatch,
    airPuvraState,
    airPuvraDispatch,
    entityState,
    entityDispatch,
  };
}

export type AutomationState = ReturnType<typeof useAutomationState>;
