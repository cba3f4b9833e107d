import { useEffect } from 'react';
import { checkLocationPermission } from '#/core/connectivity';
import { logger } from '#/core/logging/logger';
import { getPosition, type Position, PositionError } from '#/platform/location';

/** Reads the phone's position each time `isNeeded` becomes true, without asking the user for permission. */
export function usePosition(isNeeded: boolean, tag: string, onPosition: (position: Position) => void): void {
  useEffect(() => {
    if (!isNeeded) return;
    let isOpen = true;
    const readPosition = async () => {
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
    void readPosition();
    return () => {
      isOpen = false;
    };
  }, [isNeeded]);
}
