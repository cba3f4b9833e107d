import { useEffect } from 'react';
import { checkLocationPermission } from '#/core/connectivity';
import { logger } from '#/core/logging/logger';
import { getPosition, type Position, PositionError } from '#/platform/location';

/** Asks the phone where it is each time that is wanted, but never the user. */
export function usePosition(isWanted: boolean, tag: string, onPosition: (position: Position) => void): void {
  useEffect(() => {
    if (!isWanted) return;
    let isOpen = true;
    const ask = async () => {
      try {
        if ((await checkLocationPermission()) !== 'granted') return;
        const position = await getPosition();
        if (isOpen) onPosition(position);
      } catch (error) {
        const { code, message } =
          error instanceof PositionError ? error : { code: 'error', message: String(error) };
        logger.log(tag, code, message);
      }
    };
    void ask();
    return () => {
      isOpen = false;
    };
  }, [isWanted]);
}
