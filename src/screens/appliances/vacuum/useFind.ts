import { useContext } from 'react';
import { BEEPING_TRAIT_ID } from '#/control/appliances/vacuumModes';
import { DeviceSetValueContext } from '#/control/deviceStateContext';
import type { MemberValue } from '#/control/groups/groupMembers';
import { useDeviceState } from '#/control/useDeviceState';
import { BeepingStatus } from '#/devices/vacuum';
import { cancelLater, runLater } from './vacuumTimers';

const { ON, OFF } = BeepingStatus;

/** Long enough to find it, short enough to stand. */
const BEEPING_MS = 20_000;

interface Find {
  /** As the vacuums tell it, whoever made them beep. */
  isActive: boolean;
  toggle(): void;
}

interface Vacuums {
  reported: readonly Pick<MemberValue<BeepingStatus>, 'localDeviceId' | 'value'>[];
  messageKey: string | undefined;
  tellAll(status: BeepingStatus): void;
}

/** Lets vacuums beep until the next press, at most for a while. */
export function useFindAll({ reported, messageKey = '', tellAll }: Vacuums): Find {
  const setValue = useContext(DeviceSetValueContext);
  const isActive = reported.some(({ value }) => value === ON);
  const toggle = () => {
    tellAll(isActive ? OFF : ON);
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
  const tellAll = (status: BeepingStatus) => void setBeeping(status);
  return useFindAll({ reported: [{ localDeviceId, value }], messageKey, tellAll });
}
