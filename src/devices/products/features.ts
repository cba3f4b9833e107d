import { ownEntry } from '#/core/ownEntry';
import { getState, type StoreState } from '#/core/store/storeAccess';
import { compare } from '#/core/versions';
import { type DeviceRecord, getDeviceById } from '../devicesSlice';
import { type DeviceConfigState, getDeviceConfig } from './deviceConfigSlice';
import { findTrait } from './productConfig';
import { getLocalConfigByProductId } from './productConfigs/localConfigs';
import { EXTERNAL_TRAIT_ID, FADE_TRAIT_ID } from './traitIds';

/** Capabilities that some products have only from a certain firmware version on, or not at all. */
export const features = {
  FADE_IN_FADE_OUT: FADE_TRAIT_ID,
  MUSIC_SYNC: EXTERNAL_TRAIT_ID,
  /** Stores and starts an effect with one command. Without this feature, two commands are needed. */
  ROUTINE_ACTION_RUN: '@core/traits/routine-action-run',
  POWER_ON_BEHAVIOR: '@core/traits/power-on',
} as const;

/** Whether the product lists the trait and the device's firmware is new enough for it. */
export function supportsFeature(
  device: Pick<DeviceRecord, 'productId' | 'firmwareVersion'> | undefined,
  configs: DeviceConfigState,
  traitId: string,
): boolean {
  // The built-in configuration is only used if nothing is stored. A stored error record has no traits.
  const config = ownEntry(configs, device?.productId) ?? getLocalConfigByProductId(device?.productId);
  const trait = findTrait(config, traitId);
  if (!trait) return false;
  return !trait.min_firmware || compare(device?.firmwareVersion, trait.min_firmware, '>=');
}

export const isSupportedBy = (localDeviceId: string | undefined, traitId: string) => (state: StoreState) =>
  supportsFeature(getDeviceById(localDeviceId)(state), getDeviceConfig(state), traitId);

/** For code outside components. Components use `useDeviceFeatures`. */
export const isFeatureSupportedByDevice = (localDeviceId: string | undefined, traitId: string): boolean =>
  isSupportedBy(localDeviceId, traitId)(getState());
