import type { TimeOfDay, TimeWindow } from '#/devices/schedules/automation';
import type { Clock, TimeFormat } from './criteria';

const read = ({ hour, minute }: TimeOfDay): Clock => ({ hour: Number(hour), minute: Number(minute) });
const write = ({ hour, minute }: Clock = { hour: 0, minute: 0 }): TimeOfDay => ({
  hour: String(hour),
  minute: String(minute),
  second: '00',
});

export const triggerFormat: TimeFormat<TimeOfDay> = {
  defaultTimes: [{ hour: 12, minute: 0 }],
  read: (time) => [read(time)],
  write: ([clock]) => write(clock),
  hasDelay: true,
};

/** By default, conditions cover the night. */
export const conditionFormat: TimeFormat<TimeWindow> = {
  defaultTimes: [
    { hour: 21, minute: 0 },
    { hour: 6, minute: 0 },
  ],
  read: ({ after, before }) => [read(after), read(before)],
  write: ([after, before]) => ({ after: write(after), before: write(before) }),
  hasDelay: false,
};
