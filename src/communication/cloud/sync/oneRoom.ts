import { ownEntry } from '#/core/ownEntry';
import { partOfEntry } from '#/core/recordParts';
import { type DeviceRef, holdsDevice } from '#/devices/deviceRef';
import type { Room } from '#/devices/roomsSlice';
import { type AskedAt, standingOf } from './claims';
import type { UnsafeChanges } from './ownChanges';

/**
 * Two phones may have moved one device to different rooms. It stays in one of them, the same on every
 * phone, and nobody stands up for the other move any more. A room that was removed and came back with
 * an old list keeps no device from the room it is in now, nor does a move that somebody may have known
 * and gone on from.
 */
export function leaveOneRoom(
  rooms: Room[],
  changes: UnsafeChanges,
  isRevenant: (id: string) => boolean,
  askedAt?: AskedAt,
): { rooms: Room[]; changes: UnsafeChanges } {
  const isDoubtful = (room: Room, device: DeviceRef): boolean => {
    const claim = ownEntry(changes[room.id]?.parts ?? {}, partOfEntry('devices', device));
    return claim !== undefined && standingOf(claim, askedAt) === 'doubtful';
  };
  const homes = new Map<string, { id: string; rank: string }>();
  for (const room of rooms)
    for (const device of room.devices) {
      const rank = `${isRevenant(room.id) || isDoubtful(room, device) ? 1 : 0} ${room.id}`;
      const home = homes.get(device.localDeviceId);
      if (!home || rank < home.rank) homes.set(device.localDeviceId, { id: room.id, rank });
    }

  const left = { ...changes };
  const tidied = rooms.map((room) => {
    const devices = room.devices.filter(({ localDeviceId }) => homes.get(localDeviceId)?.id === room.id);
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
