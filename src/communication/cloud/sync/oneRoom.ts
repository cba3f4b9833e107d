import { partOfEntry } from '#/core/recordParts';
import { holdsDevice } from '#/devices/deviceRef';
import type { Room } from '#/devices/roomsSlice';
import type { UnsafeChanges } from './ownChanges';

/**
 * Two phones may have moved one device to different rooms. It stays in one of them, the same on every
 * phone, and nobody stands up for the other move any more. A room that was removed and came back with
 * an old list keeps no device from the room it is in now.
 */
export function leaveOneRoom(
  rooms: Room[],
  changes: UnsafeChanges,
  isRevenant: (id: string) => boolean,
): { rooms: Room[]; changes: UnsafeChanges } {
  const homes = new Map<string, string>();
  const byPreference = rooms
    .map((room) => ({ room, rank: `${isRevenant(room.id) ? 1 : 0} ${room.id}` }))
    .sort((one, other) => (one.rank < other.rank ? -1 : 1));
  for (const { room } of byPreference)
    for (const { localDeviceId } of room.devices)
      if (!homes.has(localDeviceId)) homes.set(localDeviceId, room.id);

  const left = { ...changes };
  const tidied = rooms.map((room) => {
    const devices = room.devices.filter(({ localDeviceId }) => homes.get(localDeviceId) === room.id);
    if (devices.length === room.devices.length) return room;
    const change = left[room.id];
    if (change) {
      const parts = { ...change.parts };
      for (const device of room.devices)
        if (!holdsDevice({ devices }, device.localDeviceId)) delete parts[partOfEntry('devices', device)];
      left[room.id] = { ...change, parts };
    }
    return { ...room, devices };
  });
  return { rooms: tidied, changes: left };
}
