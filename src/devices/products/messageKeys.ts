import { findTrait, type StoredDeviceConfig } from './productConfig';
import {
  ActiveCommandTraitId,
  ActiveSceneTraitId,
  EXTERNAL_TRAIT_ID,
  FADE_TRAIT_ID,
  LENGTH_DETECTION_TRAIT_ID,
} from './traitIds';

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

/** Returns the key of a trait in messages to and from a device, or "" if the product doesn't have the trait. */
export const getMessageKey = (config: StoredDeviceConfig | undefined, traitId: string): string =>
  fixedKeys.get(traitId) ?? findTrait(config, traitId)?.msg_key ?? '';

/**
 * Like `getMessageKey`, but for rooms and groups. `config` belongs to the device that represents the group, and has to
 * list all traits except the running command and scene.
 */
export const getGroupMessageKey = (
  config: StoredDeviceConfig | undefined,
  traitId: string,
): string | undefined => runningStateKeys.get(traitId) ?? findTrait(config, traitId)?.msg_key;
