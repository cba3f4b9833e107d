import { useCallback, useEffect, useMemo, useState } from 'react';
import { useSelector } from 'react-redux';
import { createListSelector } from '#/core/store/createListSelector';
import { getDeviceGroups } from './deviceGroupsSlice';
import { getDevices } from './devicesSlice';
import { getEffects } from './effects/effectsSlice';
import { getRooms } from './roomsSlice';
import { getRoutines } from './schedules/routinesSlice';
import { getTimers } from './schedules/timersSlice';

/** Numbers name a record only together with what they count: "routineId 201", "sceneId 105". */
export const numberedId = (name: string, id: number): string => `${name} ${id}`;

/** The ids of all that the user's phones can remove, but for automations. A device without a product is none. */
const getIds = createListSelector(
  [getDevices, getRooms, getDeviceGroups, getRoutines, getTimers, getEffects],
  (devices, rooms, groups, routines, timers, effects): string[] => [
    ...Object.keys(devices).filter((id) => devices[id]?.productId),
    ...[...rooms, ...groups].map(({ id }) => id),
    ...routines.map(({ id }) => numberedId('routineId', id)),
    ...timers.map(({ id }) => numberedId('timerId', id)),
    ...effects.map(({ id }) => numberedId('sceneId', id)),
  ],
);

/**
 * Tells what has left the home while the component was there, also through another phone. What this app
 * never knew isn't gone: another phone may know it.
 */
export function useGone(): (id: string) => boolean {
  const ids = useSelector(getIds);
  const present = useMemo(() => new Set(ids), [ids]);
  const [known] = useState(() => new Set(present));
  useEffect(() => {
    for (const id of present) known.add(id);
  }, [known, present]);
  return useCallback((id) => known.has(id) && !present.has(id), [known, present]);
}

type Entity = { localDeviceId: string } | { id: string };

/** Devices, rooms and groups that somebody has chosen, without those that are gone. */
export function useStillThere<Choice extends { [list in keyof Choice]?: readonly Entity[] }>(
  choice: Choice,
): Choice {
  const isGone = useGone();
  const isThere = (entity: Entity) => !isGone('localDeviceId' in entity ? entity.localDeviceId : entity.id);
  return Object.fromEntries(
    Object.entries<readonly Entity[] | undefined>(choice).map(([name, list]) => [
      name,
      list?.filter(isThere),
    ]),
  ) as Choice;
}
