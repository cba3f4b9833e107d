import { useGetFilterUsageQuery } from '#/core/requests/cloudQueries';

const MS_IN_A_DAY = 86_400_000;
/** Six years, leap days included. */
export const PROGRAM_DAYS = 2192;
const USUAL_TARGET = 8;

/** Begun days count whole here, unlike those of a filter's life. */
const getRemainingDays = (date: string | number | undefined): number =>
  date ? Math.max(0, Math.ceil((new Date(date).getTime() - Date.now()) / MS_IN_A_DAY)) : PROGRAM_DAYS;

const twoDigits = (number: number) => String(number).padStart(2, '0');

/** As a German writes it, in every language. */
function formatDate(value: string | number | undefined): string {
  if (!value) return '';
  const date = new Date(value);
  return `${twoDigits(date.getDate())}.${twoDigits(date.getMonth() + 1)}.${date.getFullYear()}`;
}

/** How far the user has come on the way to a new purifier. */
export function useLoyaltyProgram() {
  const { data, isFetching, refetch } = useGetFilterUsageQuery();
  const count = data?.count ?? 0;
  const target = data?.target ?? USUAL_TARGET;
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
