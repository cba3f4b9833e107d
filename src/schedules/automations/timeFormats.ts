import type { TimeOfDay, TimeWindow } from '#/devices/schedules/automation';
import type { Clock, TimeFormat } from './moments';

const read = ({ hour, minute }: TimeOfDay): Clock => ({ hour: Number(hour), minute: Number(minute) });
const write = ({ hour, minute }: Clock = { hour: 0, minute: 0 }): TimeOfDay => ({
  hour: String(hour),
  minute: String(minute),
  second: '00',
});

/** Triggers name a moment. */
export const momentFormat: TimeFormat<TimeOfDay> = {
  usual: [{ hour: 12, minute: 0 }],
  read: (time) => [read(time)],
  write: ([clock]) => write(clock),
  hasDelay: true,
};

/** Conditions name a window, the night unless it is changed. */
export const windowFormat: TimeFormat<TimeWindow> = {
  usual: [
    { hour: 21, minute: 0 },
    { hour: 6, minute: 0 },
  ],
  read: ({ after, before }) => [read(after), read(before)],
  write: ([after, before]) => ({ after: write(after), before: write(before) }),
  hasDelay: false,
};
