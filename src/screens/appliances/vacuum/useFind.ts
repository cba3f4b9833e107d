import { useContext } from 'react';
import { BEEPING_TRAIT_ID } from '#/control/appliances/vacuumModes';
import { DeviceSetValueContext } from '#/control/deviceStateContext';
import type { MemberValue } from '#/control/groups/groupMembers';
import { useDeviceState } from '#/control/useDeviceState';
import { BeepingStatus } from '#/devices/vacuum';
import { cancelLater, runLater } from './vacuumTimers';

const { ON, OFF } = BeepingStatus;

/** How long a vacuum beeps at most, in milliseconds. That is enough to find it, and not too annoying. */
const BEEPING_MS = 20_000;

interface Find {
  /** Whether a vacuum reports that it is beeping, whichever phone started it. */
  isActive: boolean;
  toggle(): void;
}

interface Vacuums {
  reported: readonly Pick<MemberValue<BeepingStatus>, 'localDeviceId' | 'value'>[];
  messageKey: string | undefined;
  sendToAll(status: BeepingStatus): void;
}

/** Returns the state of a button that makes vacuums beep until the next press, or until `BEEPING_MS` have passed. */
export function useFindAll({ reported, messageKey = '', sendToAll }: Vacuums): Find {
  const setValue = useContext(DeviceSetValueContext);
  const isActive = reported.some(({ value }) => value === ON);
  const toggle = () => {
    sendToAll(isActive ? OFF : ON);
    for (const { localDeviceId } of reported) {
      if (isActive) cancelLater(localDeviceId, BEEPING_TRAIT_ID);
      else {
        const stop = () => void setValue(localDeviceId, messageKey, OFF);
        runLater(localDeviceId, BEEPING_TRAIT_ID, BEEPING_MS, stop);
      }
    }
  };
  return { isActive, toggle };
}

export function useFind(localDeviceId: string): Find {
  const [value, setBeeping, messageKey] = useDeviceState<BeepingStatus | undefined>(
    localDeviceId,
    BEEPING_TRAIT_ID,
    undefined,
  );
  const sendToAll = (status: BeepingStatus) => void setBeeping(status);
  return useFindAll({ reported: [{ localDeviceId, value }], messageKey, sendToAll });
}
