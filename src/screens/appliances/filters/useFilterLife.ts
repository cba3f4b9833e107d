import { useSelector } from 'react-redux';
import { useAirPuvraConnectionState } from '#/control/appliances/useAirPuvraConnectionState';
import { getPercentageRemaining } from '#/core/numbers';
import { getDaysRemaining } from '#/core/time';
import { getDeviceById } from '#/devices/devicesSlice';

/** Returns how long a purifier's filter will last. Filters that were taken out or never registered count as missing. */
export function useFilterLife(localDeviceId: string) {
  const device = useSelector(getDeviceById(localDeviceId));
  const { filterRemovalStatus } = useAirPuvraConnectionState(localDeviceId);
  const { validUntil, modelNo } = device?.filterInfo ?? {};
  const days = getDaysRemaining(validUntil);
  return {
    device,
    modelNo,
    days,
    percent: getPercentageRemaining(days),
    isMissing: Boolean(filterRemovalStatus) || !device?.filterInfo,
  };
}
