import type { TFunction } from 'i18next';

const WEEKDAYS = '1,2,3,4,5';
const WEEKEND = '6,7';

/**
 * The weekdays of a schedule as its row names them: "Every day", "Weekend", "Mo, We".
 * `isWithin` a sentence some languages begin them with a small letter.
 */
export function describeDays(dayOfWeek: readonly number[], t: TFunction, isWithin = false): string {
  const days = [...dayOfWeek].sort((one, other) => one - other);
  if (days.length === 7) return t(isWithin ? 'routine:and_every_day' : 'routine:every_day');
  if (days.join() === WEEKEND) return t('routine:weekend');
  if (days.join() === WEEKDAYS) return t('routine:weekdays');
  return days.map((day) => t(`routine:dayOfWeekShort:${day}`)).join(', ');
}
