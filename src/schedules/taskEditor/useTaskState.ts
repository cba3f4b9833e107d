import { useReducer } from 'react';
import { useConfigColorsAndTemperatures } from '#/control/lamps/useConfigColorsAndTemperatures';
import { getState } from '#/core/store/storeAccess';
import { getDeviceGroups } from '#/devices/deviceGroupsSlice';
import { getDevices } from '#/devices/devicesSlice';
import { getRooms } from '#/devices/roomsSlice';
import { numberedId, useGone, useStillThere } from '#/devices/useGone';
import { airPuvraReducer, generateAirPuvraInitialState } from './airPuvraTaskState';
import { entityReducer, generateEntityInitialState } from './entitySelectionState';
import { generateLampInitialState, lampReducer } from './lampTaskState';
import type { TaskEditLocation, TaskEditParams } from './taskEdit';
import { generateVacuumInitialState, vacuumCleanerReducer } from './vacuumTaskState';

/**
 * Which devices an editor is about and what they are to do; it begins with the edited record. What is
 * removed meanwhile leaves the choice.
 */
export function useTaskState(location: TaskEditLocation, params: TaskEditParams) {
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
  const isGone = useGone();
  const withoutGoneScene = <State extends { sceneId?: number }>(state: State): State =>
    state.sceneId && isGone(numberedId('sceneId', state.sceneId)) ? { ...state, sceneId: undefined } : state;
  return {
    lampState: withoutGoneScene(lampState),
    lampDispatch,
    vacuumCleanerState,
    vacuumCleanerDispatch,
    airPuvraState: withoutGoneScene(airPuvraState),
    airPuvraDispatch,
    entityState: useStillThere(entityState),
    entityDispatch,
  };
}
