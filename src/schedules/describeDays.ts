import type { TFunction } from 'i18next';

const WEEKDAYS = '1,2,3,4,5';
const WEEKEND = '6,7';

/**
 * Describes the weekdays of a schedule, such as "Every day", "Weekend" or "Mo, We". Set `isMidSentence` in the
 * middle of a sentence, where some languages need a lower-case letter.
 */
export function describeDays(dayOfWeek: readonly number[], t: TFunction, isMidSentence = false): string {
  const days = [...dayOfWeek].sort((one, other) => one - other);
  if (days.length === 7) return t(isMidSentence ? 'routine:and_every_day' : 'routine:every_day');
  if (days.join() === WEEKEND) return t('routine:weekend');
  if (days.join() === WEEKDAYS) return t('routine:weekdays');
  return days.map((day) => t(`routine:dayOfWeekShort:${day}`)).join(', ');
}
