import { useLast } from '#/core/useLast';
import { useIsRemoved } from './useIsRemoved';

/**
 * Returns what a screen shows of a device, room or group. After a removal, returns the last content, so that it stays
 * visible while the screen closes.
 */
export function useLastShown<T>(id: string, shown: T): T {
  const isGone = useIsRemoved()(id);
  return useLast(isGone ? undefined : shown) ?? shown;
}
