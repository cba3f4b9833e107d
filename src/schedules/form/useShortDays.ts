import { useTranslation } from 'react-i18next';
import { DAYS_OF_WEEK } from '#/core/time';
import type { WeekdayInfo } from './DayButtons';

export function useShortDays(): WeekdayInfo[] {
  const { t } = useTranslation();
  return DAYS_OF_WEEK.map((index) => ({ name: t(`routine:dayOfWeekShort:${index}`), index }));
}
