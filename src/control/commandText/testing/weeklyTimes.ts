const DAYS = ['Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday', 'Sunday'];

/** Creates a routine from a text such as "Monday 02:00". */
export function parseRoutine(text: string) {
  const [day, time] = text.split(' ') as [string, string];
  const [hour, minute] = time.split(':').map(Number) as [number, number];
  return { type: 'FIXED_TIME', dayOfWeek: [DAYS.indexOf(day) + 1], hour, minute };
}

/** Returns the time in a schedule line as text. For example, "C 0 2 * * 0" becomes "Monday 02:00". */
export function readLine(line: string | undefined): string {
  const [, minute, hour, day] = /^C (\d+) (\d+) \* \* (\d)$/.exec(line ?? '') ?? [];
  return `${DAYS[Number(day)]} ${hour?.padStart(2, '0')}:${minute?.padStart(2, '0')}`;
}
