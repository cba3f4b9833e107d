import type { TestDevice } from '../../testing/openTestHome';

/** Returns when each timer on a lamp ends, by slot, such as `{ 5: '12:05:00' }`. */
export const getTimerEnds = ({ slots }: TestDevice): Record<number, string> =>
  Object.fromEntries(slots.stored.map(({ id, due }) => [id, new Date(due!).toISOString().slice(11, 19)]));
