import { useSelector } from 'react-redux';
import { useAirPuvraConnectionState } from '#/control/appliances/useAirPuvraConnectionState';
import { getPercentageRemaining } from '#/core/numbers';
import { getDaysRemaining } from '#/core/time';
import { getDeviceById } from '#/devices/devicesSlice';

/** How long the filter of an air purifier still lasts; one that was taken out or never set up is missing. */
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
