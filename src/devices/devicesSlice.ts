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

/** A chip with a firmware of its own: one of the two kinds of main chip, or the second one of some devices. */
export type UpdateTarget = 'esp' | 'w600' | 'mcu';

/** Who counts the free routine slots of a device. */
export const SlotTrackStatus = { local: 'local', device: 'device' } as const;
export type SlotTrackStatus = (typeof SlotTrackStatus)[keyof typeof SlotTrackStatus];

/** Milliseconds a lamp takes to reach a new state. */
export interface FadeSetting {
  in: number;
  out: number;
}

export interface Reminder {
  id: string;
  checked: boolean;
}

/** A slot that the device has in use. */
export interface RoutineInfo {
  id: number;
}

/** The air purifier's filter, as the cloud answered when its code was bound. */
export interface FilterInfo {
  /** The date until which the filter lasts, as a text or in milliseconds. */
  validUntil?: string | number;
  modelNo?: string;
  [field: string]: unknown;
}

/** What the app remembers of a device. Fields it does not know, as from a newer app, survive in the store. */
export interface DeviceRecord {
  /** The device's unit id: the key of every map that names devices. */
  localDeviceId: string;
  /** Absent until the device is registered in the cloud. */
  cloudDeviceId?: string;
  productId: string;
  name?: string;
  manufacturerId?: string;
  /** A whole number as text. */
  hardwareRevision?: string;
  /** "V" and four dotted numbers. */
  firmwareVersion?: string;
  onboardingComplete?: boolean;
  onBoardingError?: 'cloudSync';
  createdAt?: number;
  updatedAt?: number;
  /** Home Wi-Fi the device was set up on. */
  ssid?: string;
  /** POSIX rule, sent to the device when it first connects. */
  timezone?: string;
  /** Secret: kept in the secure storage, hexadecimal. */
  accessToken?: string;
  /** Secret: kept in the secure storage, hexadecimal. */
  aesKey?: string;

  openSlotCount?: number;
  slotTrackStatus?: SlotTrackStatus;
  routineInfoList?: RoutineInfo[];
  routineInfoUpdatedAt?: number;
  /** Routines still to be put on the device or taken off it. */
  routinesRequireUpdate?: number[];
  routinesRequireUpdateSince?: number;

  updateState?: UpdateState;
  /** The chip of the running or last update. */
  updateTarget?: UpdateTarget | '';
  firmwareUpdateTargetVersion?: string;
  mcuFirmwareUpdateTargetVersion?: string;
  mcuFirmwareVersion?: string;
  firmwareUpdateStartTimestamp?: number;
  firmwareUpdateRunningUntil?: number;
  firmwareUpdateFailTimestamp?: number;
  /** Of the running or last update; `updateState` says nothing about any other version. */
  firmwareUpdateTriedVersion?: string;

  /** The app's own values for the device, such as chosen preset slots; not its live state. */
  state?: Record<string, unknown>;
  reminders?: Record<string, Reminder>;
  fade?: FadeSetting;
  /** Case skin of the partner LED shield, "" for none. */
  skin?: string;
  isWifiSignalStrengthIndicatorVisible?: boolean;
  notificationPermissions?: { errors: boolean };
  filterInfo?: FilterInfo;
  /** Air purifier: show its light as a tile of its own. */
  separateDeviceEnabled?: boolean;

  /** Names the writer of the last update; the cloud's request ids carry it. */
  debugId?: string;
}

export type DeviceUpdate = Partial<DeviceRecord> & Pick<DeviceRecord, 'localDeviceId'>;
/** Enough to remove a device here and in the cloud; a whole record will do. */
export type RemovedDevice = Pick<DeviceRecord, 'localDeviceId' | 'cloudDeviceId'>;
export type DevicesState = Record<string, DeviceRecord>;

declare module '#/core/store/storeAccess' {
  interface StoreState {
    devices: DevicesState;
  }
}

/** Rooms and groups have an `id` instead. */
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
 * The cloud synchronisation watches these actions: `updateDevice`, the three reminder actions,
 * `removeDevice` and `setDevicesWithSync` send the settings to the cloud, the others do not.
 */
export const devicesSlice = createSlice({
  name: 'devices',
  initialState,
  reducers: {
    addDevice: (state, { payload }: PayloadAction<DeviceRecord>) => {
      state[payload.localDeviceId] = payload;
    },
    /** Overlays the record one level deep, and creates it when there is none. */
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

/** Deletes the device in the cloud, then here. */
export const removeDeviceSignal = createAction<RemovedDevice>('signal/removeDevice');
/** Sent when the user pulls a list down. */
export const syncDevicesRoomsSignal = createAction('signal/syncDevicesRoomsSignal');

type WithDevices = Pick<StoreState, 'devices'>;

export const getDevices = (state: WithDevices): DevicesState => state.devices;

/** Every record, those of an unfinished set-up included. */
export const getAllDevices = createListSelector([getDevices], (devices) => Object.values(devices));
export const getFullDeviceList = getAllDevices;

export const getDeviceList = createListSelector([getAllDevices], (devices) =>
  devices.filter((device) => device.onboardingComplete === true),
);

/** Set-ups that have not come to their end, or never will. */
export const getUnfinishedDevices = createListSelector([getAllDevices], (devices) =>
  devices.filter((device) => !device.onboardingComplete),
);

export const getDeviceListLength = (state: WithDevices): number => getDeviceList(state).length;

export const getVanteriDevice = createListSelector([getDeviceList], (devices) =>
  devices.filter((device) => device.productId?.startsWith('@pmr.vanteri')),
);

/** The devices with a REST interface of their own. */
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

/** The records in the order of the ids, with a gap where there is none. */
export const getDevicesByIdList = (ids: readonly string[]) =>
  createListSelector([getDevices], (devices) => ids.map((id) => ownEntry(devices, id)));

/** A value of the app's own; zero, false and "" count as none, and without a record there is no default. */
export const getDeviceState =
  <T = unknown>(localDeviceId: string | undefined, key: string, defaultValue: T | null = null) =>
  (state: WithDevices): T | null => {
    const record = ownEntry(state.devices, localDeviceId);
    if (!record) return null;
    return (ownEntry(record.state ?? {}, key) as T | undefined) || defaultValue;
  };
