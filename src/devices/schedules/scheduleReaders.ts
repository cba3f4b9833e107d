import { z } from 'zod';
import { members } from '../placeReaders';
import {
  createRecordReader,
  fields,
  flag,
  id,
  listOf,
  number,
  optional,
  required,
  text,
} from '../recordReader';
import type { Automation } from './automation';
import type { Routine } from './routinesSlice';
import type { Timer } from './timersSlice';

/*
 * It is safer to hide a schedule than to run it wrongly, so in most fields, an invalid value makes the whole record
 * invalid.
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
  id: required(number),
  name: optional(text, ''),
  isEnabled: required(flag.optional()),
  type: required(text.optional()),
  dayOfWeek: required(listOf(number)),
  hour: required(number.optional()),
  minute: required(number.optional()),
  tasks: required(tasks),
});

export const readTimer = createRecordReader<Timer>({
  id: required(number),
  name: optional(text, ''),
  duration: required(number.optional()),
  tasks: required(tasks),
  runningUntil: optional(number),
  savedDevices: optional(ids),
});

const devices = z.looseObject({ entityInfo: members, service: part });
/** A trigger or a condition: a time, the sun, a device, or something that only newer apps know. */
const criterion = z.looseObject({ name, timer: part, sun: part, device: devices.nullish() });

export const readAutomation = createRecordReader<Automation>({
  id: required(id),
  name: optional(text, ''),
  isEnabled: required(flag.optional()),
  triggers: required(listOf(criterion)),
  actions: required(listOf(devices.extend({ name }))),
  conditions: required(listOf(criterion)),
  soundEnabled: optional(flag),
});
