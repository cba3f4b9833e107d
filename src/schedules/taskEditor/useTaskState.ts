import { useReducer } from 'react';
import { useSelector } from 'react-redux';
import { useConfigColorsAndTemperatures } from '#/control/lamps/useConfigColorsAndTemperatures';
import { getState } from '#/core/store/storeAccess';
import type { Effect } from '#/devices/effects/effect';
import { getEffects } from '#/devices/effects/effectsSlice';
import { numberedId, useIsRemoved, useWithoutRemoved } from '#/devices/useIsRemoved';
import { airPuvraReducer, generateAirPuvraInitialState } from './airPuvraTaskState';
import { entityReducer, generateEntityInitialState, readHome } from './entitySelectionState';
import { getLampCapabilities } from './lampCapabilities';
import { generateLampInitialState, lampReducer } from './lampTaskState';
import type { TaskEditLocation, TaskEditParams } from './taskEdit';
import { generateVacuumInitialState, vacuumCleanerReducer } from './vacuumTaskState';

/**
 * Returns the state of an editor: the selected devices, and what they should do. It starts with the values of the
 * edited record. Anything that is removed from the home in the meantime is also removed from the selection.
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
  const [entityState, entityDispatch] = useReducer(entityReducer, params, () =>
    generateEntityInitialState(location, readHome(getState()), params),
  );
  const choice = useWithoutRemoved(entityState);
  const lamps = getLampCapabilities(choice.selectedDevices);
  const effects = useSelector(getEffects);
  const isGone = useIsRemoved();
  const isSelectionUnchanged = choice.unknownDevices !== undefined;
  /**
   * Returns the id of a colour, white or scene, or undefined if the selected devices can't show it. If the user hasn't
   * changed the selection, the id is always kept.
   */
  const keep = <Item extends { id: number }>(
    id: number | undefined,
    list: readonly Item[],
    canShow: (item: Item) => unknown,
  ) => {
    const item = list.find((each) => each.id === id);
    return isSelectionUnchanged || !item || canShow(item) ? id : undefined;
  };
  const keepScene = (id: number | undefined, canPlay: (scene: Effect) => unknown) =>
    id && isGone(numberedId('sceneId', id)) ? undefined : keep(id, effects, canPlay);
  return {
    lampState: {
      ...lampState,
      colorId: keep(lampState.colorId, colors, () => lamps.isColorCapable),
      temperatureId: keep(lampState.temperatureId, temperatures, lamps.canShowWhite),
      sceneId: keepScene(lampState.sceneId, lamps.canPlay),
    },
    lampDispatch,
    vacuumCleanerState,
    vacuumCleanerDispatch,
    airPuvraState: {
      ...airPuvraState,
      sceneId: keepScene(airPuvraState.sceneId, ({ air_purifier }) => air_purifier),
    },
    airPuvraDispatch,
    entityState: choice,
    entityDispatch,
  };
}
