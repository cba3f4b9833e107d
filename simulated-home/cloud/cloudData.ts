import type { FirmwareFacts } from '../firmwareImage.ts';
import type { DeviceRef, Household } from '../householdRecords.ts';

/** The settings document that all apps of an account share. */
export interface SettingsDocument extends Household {
  routines: unknown[];
  timers: unknown[];
  automations: Automation[];
  configuration: Record<string, unknown>;
}

/** A user's automation. This type only names the fields that the cloud itself reads. */
export interface Automation {
  id: string;
  name?: string;
  isEnabled?: boolean;
  triggers?: AutomationTrigger[];
  /** Conditions that all have to be met when a trigger fires. */
  conditions?: AutomationCondition[];
  actions?: DeviceService[];
}

/**
 * The time of day, the time relative to sunrise or sunset, or the device state that triggers an automation. Monday is
 * weekday 1.
 */
export interface AutomationTrigger extends SunOrDevice {
  timer?: Days & TimeOfDay;
}

/** A time window, the time before or after sunrise or sunset, or a device state that an automation requires. */
export interface AutomationCondition extends SunOrDevice {
  timer?: Days & { after: TimeOfDay; before: TimeOfDay };
}

interface SunOrDevice {
  sun?: { latitude: number; longitude: number; timeZone: string; sunRise?: SunShift; sunSet?: SunShift };
  device?: DeviceService;
}

interface Days {
  dayOfWeek: number[];
  timeZone: string;
}

export interface TimeOfDay {
  hour: string;
  minute: string;
}

interface SunShift {
  /** In triggers, the minutes before ("-") or after sunrise or sunset. In conditions, only the sign matters. */
  offset: string;
  dayOfWeek: number[];
}

/** Devices of one type, and a state. Triggers wait for this state, conditions require it, and actions set it. */
export interface DeviceService {
  entityInfo?: DeviceRef[];
  service?: { deviceType?: string; state?: Record<string, unknown> };
}

/** A light effect or purifier scene. */
export interface Effect {
  id: number;
  label: string;
  colors: string[];
  commands: string;
  [more: string]: unknown;
}

export interface Account {
  id: string;
  /** The customer id with which the account's apps register on the WebSocket. */
  smoId: string;
  email: string;
  firstName: string;
  lastName: string;
  locale: string;
  isConfirmedEmail: boolean;
  /** The salt and the scrypt hash as hexadecimal text. */
  password: { salt: string; hash: string };
  /** The versions of the legal texts that the user agreed to. */
  accepted: { termsOfUse?: string; dataPrivacyPolicy?: string };
  settings: SettingsDocument;
  effects: Effect[];
  /** The phones that receive push notifications, by their subscription id at the push service. */
  pushSubscriptions: Record<string, { deviceType: string }>;
  alexa: {
    isLinked: boolean;
    /** A link request from the app that waits for the user's consent. */
    pending?: { state: string; code: string };
    /** A code that the app passes to Alexa, and with which Alexa completes the link. */
    code?: string;
  };
}

export interface RegisteredDevice {
  /** The device's id in the cloud. */
  id: string;
  accountId: string;
  /** The device's own id. */
  deviceId: string;
  name: string;
  productId: string;
  manufacturerId: string;
  /** The access token that the device got during setup. It shows whether the device still belongs to this account. */
  accessToken: string;
  /** Finished cleaning runs by day, such as "2024-06-01", with the latest day first. */
  history: Record<string, CleaningRun[]>;
}

export interface CleaningRun {
  time: string;
  /** In minutes. */
  cleanedFor: number;
  /** In square metres. */
  areaCleaned: number;
  mapId: string;
}

/** A mail on the mailbox page, with a link. */
export interface Mail {
  /** The mail's id, which is also the secret part of its link. */
  id: string;
  accountId: string;
  kind: 'confirmation' | 'passwordReset';
  to: string;
  sentAt: number;
  /** Whether the link to reset the password has been used. It only works once. */
  isUsed: boolean;
}

/** A purifier's filter that a user has registered with the code printed on it. */
export interface BoundFilter {
  key: string;
  accountId: string;
  localDeviceId: string;
  boundAt: number;
}

export interface CloudData {
  accounts: Account[];
  /** The accounts of bearer tokens, by the hash of each token. Nobody can log in with the hashes alone. */
  tokens: Record<string, { accountId: string }>;
  devices: RegisteredDevice[];
  mails: Mail[];
  filters: BoundFilter[];
  /** Firmware images that were released after the home was created, the newest first. */
  firmware?: FirmwareFacts[];
}

export const emptyCloudData = (): CloudData => ({
  accounts: [],
  tokens: {},
  devices: [],
  mails: [],
  filters: [],
});
