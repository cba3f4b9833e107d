import { useCallback, useEffect, useMemo, useState } from 'react';
import { useSelector } from 'react-redux';
import { createListSelector } from '#/core/store/createListSelector';
import { getDeviceGroups } from './deviceGroupsSlice';
import { getDevices } from './devicesSlice';
import { getEffects } from './effects/effectsSlice';
import { getRooms } from './roomsSlice';
import { getRoutines } from './schedules/routinesSlice';
import { getTimers } from './schedules/timersSlice';

/** Returns an id such as "routineId 201". Numbers alone are unique only among records of the same kind. */
export const numberedId = (name: string, id: number): string => `${name} ${id}`;

/** The ids of everything that users can remove, except automations. Leaves out devices without a product. */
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
 * Returns a function that checks whether something was removed, on this or another phone, while the component was
 * mounted. Ids that this app has never seen don't count as removed, because another phone may know them.
 */
export function useIsRemoved(): (id: string) => boolean {
  const ids = useSelector(getIds);
  const present = useMemo(() => new Set(ids), [ids]);
  const [known] = useState(() => new Set(present));
  useEffect(() => {
    for (const id of present) known.add(id);
  }, [known, present]);
  return useCallback((id) => known.has(id) && !present.has(id), [known, present]);
}

type Entity = { localDeviceId: string } | { id: string };

/** Returns a selection without the devices, rooms and groups that were removed. */
export function useWithoutRemoved<Choice extends { [list in keyof Choice]?: readonly Entity[] }>(
  choice: Choice,
): Choice {
  const isGone = useIsRemoved();
  const isThere = (entity: Entity) => !isGone('localDeviceId' in entity ? entity.localDeviceId : entity.id);
  return Object.fromEntries(
    Object.entries<readonly Entity[] | undefined>(choice).map(([name, list]) => [
      name,
      list?.filter(isThere),
    ]),
  ) as Choice;
}
