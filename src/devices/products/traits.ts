import { ownEntry } from '#/core/ownEntry';
import { getState, type StoreState } from '#/core/store/storeAccess';
import { compare } from '#/core/versions';
import { type DeviceRecord, getDeviceById } from '../devicesSlice';
import { type DeviceConfigState, getDeviceConfig } from './deviceConfigSlice';
import { type DeviceTrait, isErrorDeviceConfig, type StoredDeviceConfig } from './productConfig';
import { getLocalConfigByProductId } from './productConfigs/localConfigs';
import {
  ActiveCommandTraitId,
  ActiveSceneTraitId,
  EXTERNAL_TRAIT_ID,
  FADE_TRAIT_ID,
  LENGTH_DETECTION_TRAIT_ID,
} from './traitIds';

/** Capabilities that some products offer only from a firmware version on, or not at all. */
export const features = {
  FADE_IN_FADE_OUT: FADE_TRAIT_ID,
  MUSIC_SYNC: EXTERNAL_TRAIT_ID,
  /** Effects start with one command; without it they go through a routine slot. */
  ROUTINE_ACTION_RUN: '@core/traits/routine-action-run',
  POWER_ON_BEHAVIOR: '@core/traits/power-on',
} as const;

const findTrait = (config: StoredDeviceConfig | undefined, traitId: string): DeviceTrait | undefined =>
  config && !isErrorDeviceConfig(config)
    ? config.deviceTraits.find(({ trait }) => trait === traitId)
    : undefined;

/** Whether the product lists the trait and the device's firmware is new enough for it. */
export function supportsFeature(
  device: Pick<DeviceRecord, 'productId' | 'firmwareVersion'> | undefined,
  configs: DeviceConfigState,
  traitId: string,
): boolean {
  // A stored error record lists no traits, and no built-in copy stands in for it.
  const config = ownEntry(configs, device?.productId) ?? getLocalConfigByProductId(device?.productId);
  const trait = findTrait(config, traitId);
  if (!trait) return false;
  return !trait.min_firmware || compare(device?.firmwareVersion, trait.min_firmware, '>=');
}

export const isSupportedBy = (localDeviceId: string | undefined, traitId: string) => (state: StoreState) =>
  supportsFeature(getDeviceById(localDeviceId)(state), getDeviceConfig(state), traitId);

/** For code outside components; they use `useDeviceFeatures`. */
export const isFeatureSupportedByDevice = (localDeviceId: string | undefined, traitId: string): boolean =>
  isSupportedBy(localDeviceId, traitId)(getState());

const runningStateKeys = new Map<string, string>([
  [ActiveCommandTraitId, 'active_command'],
  [ActiveSceneTraitId, 'active_scene'],
]);

const fixedKeys = new Map<string, string>([
  ...runningStateKeys,
  [EXTERNAL_TRAIT_ID, 'external'],
  [FADE_TRAIT_ID, 'fade'],
  [LENGTH_DETECTION_TRAIT_ID, 'length_detection'],
]);

/** The key under which a trait's value travels to and from a device; "" when its product has none. */
export function getMessageKey(config: StoredDeviceConfig | undefined, traitId: string): string {
  if (isErrorDeviceConfig(config)) throw new Error('Device config is not loaded correctly');
  return fixedKeys.get(traitId) ?? findTrait(config, traitId)?.msg_key ?? '';
}

/** The same for a whole group, by the configuration of its representative; fewer keys are fixed there. */
export const getGroupMessageKey = (
  config: StoredDeviceConfig | undefined,
  traitId: string,
): string | undefined => runningStateKeys.get(traitId) ?? findTrait(config, traitId)?.msg_key;
