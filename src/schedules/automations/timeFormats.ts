import type { TimeOfDay, TimeWindow } from '#/devices/schedules/automation';
import type { Clock, TimeFormat } from './criteria';

const read = ({ hour, minute }: TimeOfDay): Clock => ({ hour: Number(hour), minute: Number(minute) });
const write = ({ hour, minute }: Clock = { hour: 0, minute: 0 }): TimeOfDay => ({
  hour: String(hour),
  minute: String(minute),
  second: '00',
});

/** The time format of triggers, which have a single time. */
export const triggerFormat: TimeFormat<TimeOfDay> = {
  defaultTimes: [{ hour: 12, minute: 0 }],
  read: (time) => [read(time)],
  write: ([clock]) => write(clock),
  hasDelay: true,
};

/** The time format of conditions, which have a start and an end. By default, they cover the night. */
export const conditionFormat: TimeFormat<TimeWindow> = {
  defaultTimes: [
    { hour: 21, minute: 0 },
    { hour: 6, minute: 0 },
  ],
  read: ({ after, before }) => [read(after), read(before)],
  write: ([after, before]) => ({ after: write(after), before: write(before) }),
  hasDelay: false,
};
