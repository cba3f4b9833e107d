/*
 * Defines the data of a voice shortcut and builds the record that the voice service stores.
 * `userInfo` is the part that matters when the shortcut is spoken, as it names the target, the
 * setting and its value. The activity type and the persistent identifier are derived from the same
 * data. The welcome shortcut uses the same record but has no target.
 */
import type { DeviceGroup } from '#/devices/deviceGroupsSlice';
import { type DeviceRecord, isDevice } from '#/devices/devicesSlice';
import type { ShortcutRecord } from '#/platform/voiceShortcuts';

/** What a shortcut changes. */
export const MessageKeyForSiri = {
  status: 'status',
  scene: 'scene',
  welcome: 'welcome',
  color: 'color',
  temperature: 'temperature',
  brightness: 'brightness',
  cleaning: 'cleaning',
  workingmode: 'workingmode',
  suction: 'suction',
  runningmode: 'run_mode',
  powerlevel: 'p_level',
  mode: 'mode',
  heating: 'heating',
  lightid: 'light_id',
} as const;
/**
 * The type is the union of the values, so it contains `run_mode` and not the property name
 * `runningmode`.
 */
export type MessageKeyForSiri = (typeof MessageKeyForSiri)[keyof typeof MessageKeyForSiri];

export const EntityType = { device: 'device', group: 'group' } as const;
export type EntityType = (typeof EntityType)[keyof typeof EntityType];

export const Cleaning = { ON: 'on', OFF: 'off' } as const;

/** What the voice service returns when a shortcut is spoken. */
export interface ShortcutInfo {
  /** The id of the device or the group. */
  id?: string;
  msgKey: MessageKeyForSiri;
  value?: unknown;
  entityType?: EntityType;
  /** A second setting: a lamp's brightness, a vacuum's suction, a purifier's power level. */
  option?: number;
}

/**
 * Narrows `userInfo` to the app's own fields.
 */
export type ShortcutConfig = ShortcutRecord & { userInfo: ShortcutInfo };

const keywords = ['lamp', 'power', 'home'];

const createConfig = (
  activity: string,
  title: string,
  userInfo: ShortcutInfo,
  persistentIdentifier: string,
): ShortcutConfig => ({
  activityType: `com.pelmora.tovra.${activity}`,
  title,
  userInfo,
  keywords,
  persistentIdentifier,
  isEligibleForSearch: true,
  isEligibleForPrediction: true,
  suggestedInvocationPhrase: title,
  needsSave: true,
});

/**
 * Maps a key's value back to its property name, so that `run_mode` appears as `runningmode` in the
 * activity type.
 */
const activityNames = new Map(Object.entries(MessageKeyForSiri).map(([name, key]) => [key, name]));
// Replaces the entry `scene` that the line above has created, so it has to come second.
activityNames.set(MessageKeyForSiri.scene, 'startscene');

export function getShortcutConfig(
  target: DeviceRecord | DeviceGroup,
  msgKey: MessageKeyForSiri,
  value: unknown,
  title: string,
  option?: number,
): ShortcutConfig {
  // A device is identified by its local id, and `entityType` records in which list the id has to
  // be looked up later.
  const [id, entityType] = isDevice(target)
    ? [target.localDeviceId, EntityType.device]
    : [target.id, EntityType.group];
  // Status has a separate activity for each value: `on` gives `turnon`.
  const activity = msgKey === MessageKeyForSiri.status ? `turn${value}` : activityNames.get(msgKey);
  // A colour is an object, which `String` would turn into the same text for every colour. JSON
  // keeps the identifiers apart.
  const valueText = typeof value === 'object' ? JSON.stringify(value) : String(value);
  // An undefined option is left out entirely, while 0 would be kept.
  const userInfo = { id, msgKey, value, entityType, ...(option !== undefined && { option }) };
  // Switching on a device with the id `lamp` gives the identifier `lamp-status-on`.
  return createConfig(`controldevice.${activity}`, title, userInfo, `${id}-${msgKey}-${valueText}`);
}

export const getWelcomeShortcutConfig = (title: string): ShortcutConfig =>
  createConfig('welcome', title, { msgKey: MessageKeyForSiri.welcome }, 'welcome');
