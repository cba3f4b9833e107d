import type { FirmwareFacts } from '../firmwareImage.ts';
import type { DeviceRef, Household } from '../householdRecords.ts';

/** The account-wide document that the apps of an account share. */
export interface SettingsDocument extends Household {
  routines: unknown[];
  timers: unknown[];
  automations: Automation[];
  configuration: Record<string, unknown>;
}

/** A rule of the user's. Only what the cloud itself reads is named. */
export interface Automation {
  id: string;
  name?: string;
  isEnabled?: boolean;
  triggers?: AutomationTrigger[];
  /** All must be met when a trigger fires. */
  conditions?: AutomationCondition[];
  actions?: DeviceService[];
}

/** A time of day, a moment of the sun or a state that devices reach. Monday is 1. */
export interface AutomationTrigger extends SunOrDevice {
  timer?: Days & TimeOfDay;
}

/** A window of time, a side of the sun's event or a state that devices are in. */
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
  /** A sign, and in triggers minutes. */
  offset: string;
  dayOfWeek: number[];
}

/** Devices of one type, and the state that they reach or shall take. */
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
  /** The customer id by which the account's apps register on the websocket. */
  smoId: string;
  email: string;
  firstName: string;
  lastName: string;
  locale: string;
  isConfirmedEmail: boolean;
  /** Salt and scrypt hash, both hexadecimal. */
  password: { salt: string; hash: string };
  /** The versions of the legal texts that the user agreed to. */
  accepted: { termsOfUse?: string; dataPrivacyPolicy?: string };
  settings: SettingsDocument;
  effects: Effect[];
  /** The phones that want to be told, by their subscription with the push service. */
  pushSubscriptions: Record<string, { deviceType: string }>;
  alexa: {
    isLinked: boolean;
    /** A linking begun in the app, which waits for the consent. */
    pending?: { state: string; code: string };
    /** Handed out for Alexa, which redeems it. */
    code?: string;
  };
}

/** A device that an account has registered. */
export interface RegisteredDevice {
  /** The cloud's own id of it. */
  id: string;
  accountId: string;
  /** The id that the device itself uses. */
  deviceId: string;
  name: string;
  productId: string;
  manufacturerId: string;
  /** What the device was given when it was set up; it proves whose device it is now. */
  accessToken: string;
  /** Finished cleaning runs by day ("2024-06-01"), the newest day first. */
  history: Record<string, CleaningRun[]>;
}

export interface CleaningRun {
  time: string;
  /** Minutes. */
  cleanedFor: number;
  /** Square metres. */
  areaCleaned: number;
  mapId: string;
}

/** A mail in the mailbox page, with the link that it carries. */
export interface Mail {
  /** Also the secret of the link. */
  id: string;
  accountId: string;
  kind: 'confirmation' | 'passwordReset';
  to: string;
  sentAt: number;
  /** The link of a password mail works once. */
  isUsed: boolean;
}

/** A purifier's filter, bound by the code printed on it. */
export interface BoundFilter {
  key: string;
  accountId: string;
  localDeviceId: string;
  boundAt: number;
}

/** Everything the cloud keeps. */
export interface CloudData {
  accounts: Account[];
  /** Who holds a bearer token, by the token's hash: whoever reads the file cannot use it to log in. */
  tokens: Record<string, { accountId: string }>;
  devices: RegisteredDevice[];
  mails: Mail[];
  filters: BoundFilter[];
  /** Images that came out since the home was set up, the newest first. */
  firmware?: FirmwareFacts[];
}

export const emptyCloudData = (): CloudData => ({
  accounts: [],
  tokens: {},
  devices: [],
  mails: [],
  filters: [],
});
