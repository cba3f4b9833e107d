import { SHOULD_AUTOBATCH } from '@reduxjs/toolkit';
import { useEffect } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { deviceActions, type FadeSetting, getDeviceById } from '#/devices/devicesSlice';
import { DevicePowerStatus } from '#/devices/products/deviceTypes';
import { FADE_TRAIT_ID, StatusTraitId } from '#/devices/products/traitIds';
import { useDeviceFeatures } from '#/devices/products/useDeviceFeatures';
import { useDeviceStateSelector, useDeviceStateSetter } from '../useDeviceState';

/** Switches a lamp, and hands it the fade that its settings ask for unless it has that already. */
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

  // The lamp may have got its times long before this account knew it.
  const { in: fadeIn, out } = reported ?? {};
  const isUnset = device !== undefined && !stored;
  useEffect(() => {
    if (!isUnset || fadeIn === undefined || out === undefined) return;
    const update = deviceActions.updateDeviceWithoutSync({ localDeviceId, fade: { in: fadeIn, out } });
    // Whoever listens hears of it later: a list that is drawn anew within its own drawing draws more tiles,
    // which have more to tell, until React gives up.
    dispatch({ ...update, meta: { [SHOULD_AUTOBATCH]: true } });
  }, [isUnset, fadeIn, out, localDeviceId, dispatch]);

  const setStatus = (next: DevicePowerStatus) => {
    const part = next === DevicePowerStatus.ON ? 'in' : 'out';
    const time = stored?.[part];
    const isNews = canFade && time !== undefined && time !== reported?.[part];
    void setValue(next, isNews ? { fade: { [part]: time } } : undefined);
  };
  return [status, setStatus];
}
