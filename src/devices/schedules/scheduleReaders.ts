import { z } from 'zod';
import { members } from '../placeReaders';
import {
  createRecordReader,
  fields,
  flag,
  id,
  listOf,
  needed,
  number,
  optional,
  text,
} from '../recordReader';
import type { Automation } from './automation';
import type { Routine } from './routinesSlice';
import type { Timer } from './timersSlice';

/*
 * Devices carry schedules out: one that could be misunderstood is rather not shown than run in
 * another way, so most values make or break the whole record.
 */

const name = text.nullish().transform((given) => given ?? '');
const ids = listOf(id);
const part = fields.nullish();

const tasks = listOf(
  z.looseObject({
    name,
    devices: ids,
    rooms: ids,
    groups: ids,
    lampTask: part,
    vacuumCleanerTask: part,
    airPuvraTask: part,
  }),
);

export const readRoutine = createRecordReader<Routine>({
  id: needed(number),
  name: optional(text, ''),
  isEnabled: needed(flag.optional()),
  type: needed(text.optional()),
  dayOfWeek: needed(listOf(number)),
  hour: needed(number.optional()),
  minute: needed(number.optional()),
  tasks: needed(tasks),
});

export const readTimer = createRecordReader<Timer>({
  id: needed(number),
  name: optional(text, ''),
  duration: needed(number.optional()),
  tasks: needed(tasks),
  runningUntil: optional(number),
  savedDevices: optional(ids),
});

const devices = z.looseObject({ entityInfo: members, service: part });
/** At a time, by the sun, with a device, or in a way that only newer apps know. */
const moment = z.looseObject({ name, timer: part, sun: part, device: devices.nullish() });

export const readAutomation = createRecordReader<Automation>({
  id: needed(id),
  name: optional(text, ''),
  isEnabled: needed(flag.optional()),
  triggers: needed(listOf(moment)),
  actions: needed(listOf(devices.extend({ name }))),
  conditions: needed(listOf(moment)),
  soundEnabled: optional(flag),
});
