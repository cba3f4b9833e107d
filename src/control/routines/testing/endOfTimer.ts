/** Returns the time of a clock time such as "12:05" on the day of the test. */
export const parseEnd = (clockTime: string): number =>
  Date.parse(`${new Date().toISOString().slice(0, 'yyyy-mm-dd'.length)}T${clockTime}Z`);

/** Returns the clock time, such as "12:05" or "12:05:01". Lamps count whole seconds, so it is rounded to seconds. */
export function formatEnd(time: number): string {
  const [, hoursAndMinutes, seconds] = /T(..:..):(..)/.exec(new Date(time + 500).toISOString())!;
  return seconds === '00' ? hoursAndMinutes! : `${hoursAndMinutes}:${seconds}`;
}
