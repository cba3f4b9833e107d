/** Browsers still use the old names of these time zones. */
const RENAMED: Record<string, string> = {
  'Africa/Asmera': 'Africa/Asmara',
  'America/Buenos_Aires': 'America/Argentina/Buenos_Aires',
  'America/Catamarca': 'America/Argentina/Catamarca',
  'America/Coral_Harbour': 'America/Atikokan',
  'America/Cordoba': 'America/Argentina/Cordoba',
  'America/Godthab': 'America/Nuuk',
  'America/Indianapolis': 'America/Indiana/Indianapolis',
  'America/Jujuy': 'America/Argentina/Jujuy',
  'America/Louisville': 'America/Kentucky/Louisville',
  'America/Mendoza': 'America/Argentina/Mendoza',
  'Asia/Calcutta': 'Asia/Kolkata',
  'Asia/Katmandu': 'Asia/Kathmandu',
  'Asia/Rangoon': 'Asia/Yangon',
  'Asia/Saigon': 'Asia/Ho_Chi_Minh',
  'Atlantic/Faeroe': 'Atlantic/Faroe',
  'Europe/Kiev': 'Europe/Kyiv',
  'Pacific/Enderbury': 'Pacific/Kanton',
  'Pacific/Ponape': 'Pacific/Pohnpei',
  'Pacific/Truk': 'Pacific/Chuuk',
};

/** Returns the current IANA name of the phone's time zone, such as "Europe/Berlin". */
export function getTimeZone(): string {
  const { timeZone } = Intl.DateTimeFormat().resolvedOptions();
  return RENAMED[timeZone] ?? timeZone;
}

/** Time zones only change their offset at the start of a quarter hour. */
export const QUARTER_HOUR_MS = 900_000;

const offsets = new Map<string, { quarter: number; minutes: number }>();

/**
 * Returns how many minutes a time zone is ahead of UTC at the given time. If the time zone is missing or unknown, the
 * phone's own time zone is used.
 */
export function getUtcOffset(timeZone: string | undefined, time: number): number {
  const phoneOffset = -new Date(time).getTimezoneOffset();
  if (!timeZone) return phoneOffset;
  const quarter = Math.floor(time / QUARTER_HOUR_MS);
  const known = offsets.get(timeZone);
  if (known?.quarter === quarter) return known.minutes;
  const minutes = readOffset(timeZone, time) ?? phoneOffset;
  offsets.set(timeZone, { quarter, minutes });
  return minutes;
}

function readOffset(timeZone: string, time: number): number | undefined {
  try {
    const format = new Intl.DateTimeFormat('en', { timeZone, timeZoneName: 'longOffset' });
    const name = format.formatToParts(time).find(({ type }) => type === 'timeZoneName')?.value ?? '';
    const [, sign, hours, minutes] = /([+-])(\d+):(\d+)/.exec(name) ?? ['', '+', '0', '0']; // "GMT+05:30", "GMT"
    return Number(`${sign}1`) * (Number(hours) * 60 + Number(minutes));
  } catch {
    return undefined;
  }
}
