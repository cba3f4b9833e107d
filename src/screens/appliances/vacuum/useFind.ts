import { useEffect, useState } from 'react';
import { BEEPING_TRAIT_ID } from '#/control/appliances/vacuumModes';
import { useDeviceState } from '#/control/useDeviceState';
import { BeepingStatus } from '#/devices/vacuum';
import { cancelLater, runLater } from './vacuumTimers';

const { ON, OFF } = BeepingStatus;

/** Long enough to find it, short enough to stand. */
const BEEPING_MS = 20_000;

/** Lets a vacuum beep until the next press, at most for a while. */
export function useFind(localDeviceId: string) {
  const [beeping, setBeeping] = useDeviceState<string | undefined>(
    localDeviceId,
    BEEPING_TRAIT_ID,
    undefined,
  );
  const [isActive, setIsActive] = useState(beeping === ON);
  useEffect(() => {
    if (beeping === OFF) setIsActive(false);
  }, [beeping]);

  const toggle = () => {
    cancelLater(localDeviceId, BEEPING_TRAIT_ID);
    const isEnd = beeping === ON && isActive;
    setIsActive(!isEnd);
    void setBeeping(isEnd ? OFF : ON);
    if (isEnd) return;
    runLater(localDeviceId, BEEPING_TRAIT_ID, BEEPING_MS, () => {
      setIsActive(false);
      void setBeeping(OFF);
    });
  };
  return { isActive, toggle };
}
