import { expect } from 'vitest';
import { wakeupRoutineCommands } from '../../testing/schedules';

/** Returns the time of a wakeup routine from its commands, such as "06:30". Fails if these do anything else. */
export function readTime(commands: string): string {
  const [, minute, hour] = commands.split(' ');
  expect(commands).toBe(wakeupRoutineCommands({ hour: Number(hour), minute: Number(minute) }));
  return formatTime({ hour: Number(hour), minute: Number(minute) });
}

export const formatTime = ({ hour, minute }: { hour: number; minute: number }): string =>
  [hour, minute].map((number) => String(number).padStart(2, '0')).join(':');

/** Returns the numbers in a time such as "06:30". */
export function parseTime(time: string): { hour: number; minute: number } {
  const [hour, minute] = time.split(':').map(Number) as [number, number];
  return { hour, minute };
}
