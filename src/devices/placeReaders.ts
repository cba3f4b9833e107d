/*
 * Defines how stored rooms and device groups are read, field by field, into the app's own types.
 * Both readers share the fields in `place`, whose `devices` go through `members` and `readMember`
 * one by one, so that one unreadable device doesn't cost the whole list.
 */
import { z } from 'zod';
import type { DeviceGroup } from './deviceGroupsSlice';
import type { DeviceRef } from './deviceRef';
import { createRecordReader, fields, id, listOf, optional, readAll, required, text } from './recordReader';
import type { Room } from './roomsSlice';

/**
 * A member can lack its product, but not its local id.
 */
const readMember = createRecordReader<DeviceRef>({
  localDeviceId: required(id),
  cloudDeviceId: optional(text),
  productId: optional(text, ''),
});

/** Reads the devices of a room, group or automation. Entries that this app can't read are left out. */
export const members = listOf(z.unknown()).transform((list) => readAll(readMember, list));

const place = {
  id: required(id),
  name: optional(text, ''),
  devices: optional(members, []),
  temp_fade: optional(fields),
};

export const readRoom = createRecordReader<Room>({
  ...place,
  icon: optional(text, ''),
  type: optional(text, 'room'),
});

export const readDeviceGroup = createRecordReader<DeviceGroup>({
  ...place,
  type: optional(text, 'group'),
});
