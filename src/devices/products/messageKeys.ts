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

/** The key under which a trait's value travels to and from a device; "" when its product has none. */
export const getMessageKey = (config: StoredDeviceConfig | undefined, traitId: string): string =>
  fixedKeys.get(traitId) ?? findTrait(config, traitId)?.msg_key ?? '';

/** The same for a whole group, by the configuration of its representative; fewer keys are fixed there. */
export const getGroupMessageKey = (
  config: StoredDeviceConfig | undefined,
  traitId: string,
): string | undefined => runningStateKeys.get(traitId) ?? findTrait(config, traitId)?.msg_key;
