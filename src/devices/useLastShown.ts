import { useLast } from '#/core/useLast';
import { useGone } from './useGone';

/** What a screen shows of a device, room or group; once that is removed, it slides away with what it showed last. */
export function useLastShown<T>(id: string, shown: T): T {
  const isGone = useGone()(id);
  return useLast(isGone ? undefined : shown) ?? shown;
}
