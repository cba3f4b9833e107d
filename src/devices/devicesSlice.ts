import { createAction, createSelector, createSlice, type PayloadAction } from '@reduxjs/toolkit';
import { ownEntry } from '#/core/ownEntry';
import { createListSelector } from '#/core/store/createListSelector';
import type { StoreState } from '#/core/store/storeAccess';
import { hasRESTCapability } from './hasRESTCapability';

export const UpdateState = {
  Downloading: 'DOWNLOADING',
  Installing: 'INSTALLING',
  Installed: 'INSTALLED',
  Error: 'ERROR',
} as const;
export type UpdateState = (typeof UpdateState)[keyof typeof UpdateState];

/** A chip with its own firmware. `esp` and `w600` are kinds of main chip, `mcu` is the second chip of some devices. */
export type UpdateTarget = 'esp' | 'w600' | 'mcu';

/** Whether the app (`local`) or the device counts the free routine slots. */
export const SlotTrackStatus = { local: 'local', device: 'device' } as const;
export type SlotTrackStatus = (typeof SlotTrackStatus)[keyof typeof SlotTrackStatus];

/** How long a lamp takes to switch on (`in`) and off (`out`), in milliseconds. */
export interface FadeSetting {
  in: number;
  out: number;
}

export interface Reminder {
  id: string;
  checked: boolean;
}

/** A slot on the device that holds a routine or timer. */
export interface RoutineInfo {
  id: number;
}

/** The air purifier's filter, as returned by the cloud when the filter's code was registered. */
export interface FilterInfo {
  /** When the filter expires: a date as text, or milliseconds since the epoch. */
  validUntil?: string | number;
  modelNo?: string;
  [field: string]: unknown;
}

/** What the app stores about a device. Unknown fields, for example from a newer version of the app, are kept. */
export interface DeviceRecord {
  /** The device's unit id, which is the key in all maps of devices. */
  localDeviceId: string;
  /** Missing until the device is registered in the cloud. */
  cloudDeviceId?: string;
  productId: string;
  name?: string;
  manufacturerId?: string;
  /** A whole number as text. */
  hardwareRevision?: string;
  /** "V" and four numbers, such as "V1.1.1.104". */
  firmwareVersion?: string;
  onboardingComplete?: boolean;
  onBoardingError?: 'cloudSync';
  createdAt?: number;
  updatedAt?: number;
  /** The home Wi-Fi that the device was set up with. */
  ssid?: string;
  /** The time zone as a POSIX rule, sent to the device when it first connects. */
  timezone?: string;
  /** The name of the time zone in which the device was set up, such as "Europe/Berlin". */
  timeZoneName?: string;
  /** Secret, in hexadecimal. Kept in the secure storage. */
  accessToken?: string;
  /** Secret, in hexadecimal. Kept in the secure storage. */
  aesKey?: string;

  openSlotCount?: number;
  slotTrackStatus?: SlotTrackStatus;
  routineInfoList?: RoutineInfo[];
  routineInfoUpdatedAt?: number;
  /** Ids of routines and timers that the device still has to store or delete. */
  routinesRequireUpdate?: number[];
  routinesRequireUpdateSince?: number;
  /** The clock lag (`getClockLag`) for which the device has its routines, or will get them from the queue. */
  clockLag?: number;

  updateState?: UpdateState;
  updateTarget?: UpdateTarget | '';
  firmwareUpdateTargetVersion?: string;
  mcuFirmwareUpdateTargetVersion?: string;
  mcuFirmwareVersion?: string;
  firmwareUpdateStartTimestamp?: number;
  firmwareUpdateRunningUntil?: number;
  firmwareUpdateFailTimestamp?: number;
  /** The version of the current or last update. `updateState` refers only to this version. */
  firmwareUpdateTriedVersion?: string;

  /** Values that the app stores for the device, such as selected presets. Not the device's live state. */
  state?: Record<string, unknown>;
  reminders?: Record<string, Reminder>;
  fade?: FadeSetting;
  /** For air purifiers: the printed case that the user has selected, or "" for none. */
  skin?: string;
  isWifiSignalStrengthIndicatorVisible?: boolean;
  notificationPermissions?: { errors: boolean };
  filterInfo?: FilterInfo;
  /** For air purifiers: whether their light has a separate tile. */
  separateDeviceEnabled?: boolean;

  /** Where in the code this record was last changed. Added to request ids, so that the cloud's log shows it. */
  debugId?: string;
}

export type DeviceUpdate = Partial<DeviceRecord> & Pick<DeviceRecord, 'localDeviceId'>;
/** The ids needed to remove a device from the app and the cloud. A whole record can be passed as well. */
export type RemovedDevice = Pick<DeviceRecord, 'localDeviceId' | 'cloudDeviceId'>;
export type DevicesState = Record<string, DeviceRecord>;

declare module '#/core/store/storeAccess' {
  interface StoreState {
    devices: DevicesState;
  }
}

/** Rooms and groups have an `id` instead of a `localDeviceId`. */
export const isDevice = (entity: object): entity is DeviceRecord =>
  'localDeviceId' in entity && Boolean(entity.localDeviceId);

const merge = (state: DevicesState, { payload }: PayloadAction<DeviceUpdate>) => {
  const { localDeviceId } = payload;
  const record = ownEntry(state, localDeviceId);
  if (record) Object.assign(record, payload, { updatedAt: Date.now() });
  else state[localDeviceId] = { ...payload, updatedAt: Date.now() } as DeviceRecord;
};

const remove = (state: DevicesState, { payload }: PayloadAction<RemovedDevice>) => {
  delete state[payload.localDeviceId];
};

const replaceAll = (_state: DevicesState, { payload }: PayloadAction<DevicesState>) => payload;

const markReminder =
  (checked: boolean) =>
  (state: DevicesState, { payload }: PayloadAction<{ localDeviceId: string; reminderId: string }>) => {
    const record = ownEntry(state, payload.localDeviceId);
    if (!record) return;
    record.reminders ??= {};
    record.reminders[payload.reminderId] = { id: payload.reminderId, checked };
  };

const initialState: DevicesState = {};

/**
 * `updateDevice`, the three reminder actions, `removeDevice` and `setDevicesWithSync` trigger an upload to the cloud.
 * The other actions don't.
 */
export const devicesSlice = createSlice({
  name: 'devices',
  initialState,
  reducers: {
    addDevice: (state, { payload }: PayloadAction<DeviceRecord>) => {
      state[payload.localDeviceId] = payload;
    },
    /** Merges the fields into the record, one level deep. Creates the record if there is none. */
    updateDevice: merge,
    updateDeviceWithoutSync: merge,
    markReminderAsRead: markReminder(true),
    markReminderAsUnread: markReminder(false),
    clearReminders: (state, { payload }: PayloadAction<{ localDeviceId: string }>) => {
      const record = ownEntry(state, payload.localDeviceId);
      if (record) record.reminders = {};
    },
    removeDevice: remove,
    removeDeviceWithoutSync: remove,
    resetDeviceList: () => initialState,
    setDevices: replaceAll,
    setDevicesFromSocket: replaceAll,
    setDevicesWithSync: replaceAll,
    setDeviceState: (
      state,
      { payload }: PayloadAction<{ localDeviceId: string; key: string; state: unknown }>,
    ) => {
      const record = ownEntry(state, payload.localDeviceId);
      if (!record) return;
      record.state ??= {};
      record.state[payload.key] = payload.state;
      record.updatedAt = Date.now();
    },
  },
});

export const deviceActions = devicesSlice.actions;

/** Deletes the device in the cloud, then in the app. */
export const removeDeviceSignal = createAction<RemovedDevice>('signal/removeDevice');
/** Sent when the user pulls down a list to refresh it. */
export const syncDevicesRoomsSignal = createAction('signal/syncDevicesRoomsSignal');

type WithDevices = Pick<StoreState, 'devices'>;

export const getDevices = (state: WithDevices): DevicesState => state.devices;

/** All records, including those of devices whose setup isn't finished. */
export const getAllDevices = createListSelector([getDevices], (devices) => Object.values(devices));
export const getFullDeviceList = getAllDevices;

export const getDeviceList = createListSelector([getAllDevices], (devices) =>
  devices.filter((device) => device.onboardingComplete === true),
);

/** Devices whose setup is still running or was abandoned. */
export const getUnfinishedDevices = createListSelector([getAllDevices], (devices) =>
  devices.filter((device) => !device.onboardingComplete),
);

export const getDeviceListLength = (state: WithDevices): number => getDeviceList(state).length;

export const getVanteriDevice = createListSelector([getDeviceList], (devices) =>
  devices.filter((device) => device.productId?.startsWith('@pmr.vanteri')),
);

export const getRESTCapabilityDevices = createListSelector([getDeviceList], (devices) =>
  devices.filter((device) => hasRESTCapability(device.hardwareRevision)),
);

export const isAnyDeviceUpdating = createSelector([getAllDevices], (devices) =>
  devices.some((device) => device.updateState === UpdateState.Installing),
);

export const getDeviceById =
  (localDeviceId: string | undefined) =>
  (state: WithDevices): DeviceRecord | undefined =>
    ownEntry(state.devices, localDeviceId);

export const getDeviceFieldByKey =
  <K extends keyof DeviceRecord>(localDeviceId: string, key: K) =>
  (state: WithDevices): DeviceRecord[K] | undefined =>
    ownEntry(state.devices, localDeviceId)?.[key];

/** Returns the records in the order of the ids, with undefined for unknown ids. */
export const getDevicesByIdList = (ids: readonly string[]) =>
  createListSelector([getDevices], (devices) => ids.map((id) => ownEntry(devices, id)));

/**
 * Returns a value that the app has stored for a device. The default replaces a missing value, 0, false and "". If the
 * device has no record, returns null.
 */
export const getDeviceState =
  <T = unknown>(localDeviceId: string | undefined, key: string, defaultValue: T | null = null) =>
  (state: WithDevices): T | null => {
    const record = ownEntry(state.devices, localDeviceId);
    if (!record) return null;
    return (ownEntry(record.state ?? {}, key) as T | undefined) || defaultValue;
  };
