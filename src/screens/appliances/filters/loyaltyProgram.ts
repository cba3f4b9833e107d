import { useGetFilterUsageQuery } from '#/core/requests/cloudQueries';

const MS_IN_A_DAY = 86_400_000;
/** The length of the loyalty programme in days: six years, including leap days. */
export const PROGRAM_DAYS = 2192;
const DEFAULT_TARGET = 8;

/** Returns the days until a date, or the whole programme's length without one. Unlike `getDaysRemaining`, rounds up. */
const getRemainingDays = (date: string | number | undefined): number =>
  date ? Math.max(0, Math.ceil((new Date(date).getTime() - Date.now()) / MS_IN_A_DAY)) : PROGRAM_DAYS;

const twoDigits = (number: number) => String(number).padStart(2, '0');

/** Formats a date the German way (31.12.2026), whatever the language. */
function formatDate(value: string | number | undefined): string {
  if (!value) return '';
  const date = new Date(value);
  return `${twoDigits(date.getDate())}.${twoDigits(date.getMonth() + 1)}.${date.getFullYear()}`;
}

export function useLoyaltyProgram() {
  const { data, isFetching, refetch } = useGetFilterUsageQuery();
  const count = data?.count ?? 0;
  const target = data?.target ?? DEFAULT_TARGET;
  return {
    count,
    target,
    remainingFilters: Math.max(0, target - count),
    remainingDays: getRemainingDays(data?.maturityDate),
    validUntil: formatDate(data?.maturityDate),
    isEligible: data?.status === 'Eligible',
    refreshControl: { refreshing: isFetching, onRefresh: () => void refetch() },
  };
}
