/** The events of the live channel to the cloud. */
export const SocketEvents = {
  DEVICE_STATE: 'deviceState',
  REGISTER: 'register',
  CONNECT: 'connect',
  CONNECT_ERROR: 'connect_error',
  SETTINGS: 'settings',
  PUBLISH_STATE: 'publishState',
  SYNC_DEVICE_STATE: 'syncDeviceState',
  PUBLISH_SETTINGS: 'publishSettings',
  PUBLISH_EFFECTS: 'publishEffects',
  PUBLISH_PET_PROFILES: 'publishPetProfiles',
  PUBLISH_PET_PROFILE_GROUPS: 'publishPetProfileGroups',
  PUBLISH_PET_PROFILE_FRIENDS: 'publishPetProfileFriends',
  SYNC_SETTINGS: 'syncSettings',
  EMAIL_APPROVED: 'emailApproved',
  SYNC_CLEANING_DEVICE_STATE: 'syncCleaningDeviceState',
  SYNC_EFFECTS: 'syncEffects',
  SYNC_FW_VERSION: 'syncFirmwareVersion',
  SYNC_AIR_PUVRA_STATE: 'syncAirPuvraState',
  SYNC_PET_PROFILES: 'syncPetProfiles',
} as const;
/**
 * The union of the values, such as 'deviceState' or 'register', and not of the keys. This relies
 * on "as const" above, without which the type would widen to string. Types and values have
 * separate namespaces, so both can share one name.
 */
export type SocketEvents = (typeof SocketEvents)[keyof typeof SocketEvents];
