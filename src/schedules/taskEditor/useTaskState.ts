import { useReducer } from 'react';
import { useSelector } from 'react-redux';
import { useConfigColorsAndTemperatures } from '#/control/lamps/useConfigColorsAndTemperatures';
import { getState } from '#/core/store/storeAccess';
import type { Effect } from '#/devices/effects/effect';
import { getEffects } from '#/devices/effects/effectsSlice';
import { numberedId, useGone, useStillThere } from '#/devices/useGone';
import { airPuvraReducer, generateAirPuvraInitialState } from './airPuvraTaskState';
import { entityReducer, generateEntityInitialState, readHome } from './entitySelectionState';
import { getLampCapabilities } from './lampCapabilities';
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
  const [entityState, entityDispatch] = useReducer(entityReducer, params, () =>
    generateEntityInitialState(location, readHome(getState()), params),
  );
  const choice = useStillThere(entityState);
  const lamps = getLampCapabilities(choice.selectedDevices);
  const effects = useSelector(getEffects);
  const isGone = useGone();
  const isLeftAlone = choice.unknownDevices !== undefined;
  /** What the edited record says stays with its devices. Others take over only what they can show. */
  const keep = <Item extends { id: number }>(
    id: number | undefined,
    list: readonly Item[],
    canShow: (item: Item) => unknown,
  ) => {
    const item = list.find((each) => each.id === id);
    return isLeftAlone || !item || canShow(item) ? id : undefined;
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
