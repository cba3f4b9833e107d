import { SHOULD_AUTOBATCH } from '@reduxjs/toolkit';
import { useEffect } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { deviceActions, type FadeSetting, getDeviceById } from '#/devices/devicesSlice';
import { DevicePowerStatus } from '#/devices/products/deviceTypes';
import { FADE_TRAIT_ID, StatusTraitId } from '#/devices/products/traitIds';
import { useDeviceFeatures } from '#/devices/products/useDeviceFeatures';
import { useDeviceStateSelector, useDeviceStateSetter } from '../useDeviceState';

/**
 * Returns the status of a lamp, and the function that switches it. That function also sends the fade time from the
 * lamp's settings, unless the lamp already has it.
 */
export function useFadeEffect(
  localDeviceId: string,
): [status: DevicePowerStatus | undefined, setStatus: (status: DevicePowerStatus) => void] {
  const dispatch = useDispatch();
  const device = useSelector(getDeviceById(localDeviceId));
  const stored = device?.fade;
  const reported = useDeviceStateSelector<Partial<FadeSetting>>(localDeviceId, FADE_TRAIT_ID);
  const status = useDeviceStateSelector<DevicePowerStatus>(localDeviceId, StatusTraitId);
  const setValue = useDeviceStateSetter<DevicePowerStatus>(localDeviceId, StatusTraitId);
  const canFade = useDeviceFeatures(localDeviceId, FADE_TRAIT_ID);

  // The lamp may have got its fade times before it was in this account, so they are taken from its report.
  const { in: fadeIn, out } = reported ?? {};
  const isUnset = device !== undefined && !stored;
  useEffect(() => {
    if (!isUnset || fadeIn === undefined || out === undefined) return;
    const update = deviceActions.updateDeviceWithoutSync({ localDeviceId, fade: { in: fadeIn, out } });
    // Auto-batching notifies subscribers with a short delay. Without the delay, each update makes lists render more
    // tiles, which dispatch updates themselves, until React throws because of too many nested updates.
    dispatch({ ...update, meta: { [SHOULD_AUTOBATCH]: true } });
  }, [isUnset, fadeIn, out, localDeviceId, dispatch]);

  const setStatus = (next: DevicePowerStatus) => {
    const part = next === DevicePowerStatus.ON ? 'in' : 'out';
    const time = stored?.[part];
    const lacksFadeTime = canFade && time !== undefined && time !== reported?.[part];
    void setValue(next, lacksFadeTime ? { fade: { [part]: time } } : undefined);
  };
  return [status, setStatus];
}
