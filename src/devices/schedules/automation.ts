import type { DeviceRef } from '../deviceRef';

/*
 * This app writes all that applies. Other clients of the cloud may leave a part out or write null, and get their
 * automations back as they were.
 */

/** One device inside an automation. */
export type EntityInfo = DeviceRef;

/** A state that devices take on or reach; a key that does not apply is absent. */
export interface DeviceServiceState {
  status?: 'on' | 'off';
  brightness?: { percentage: number };
  /** Kelvin. */
  temperature?: number;
  color?: { red: number; green: number; blue: number };
  sceneId?: number;
  /** Milliseconds; `in` when the lamp goes on, `out` when it goes off. */
  fade?: { in?: number; out?: number };
  option?: { offset: string; status: string };

  cleaning?: 'on' | 'off';
  working_mode?: number;
  suction_power?: number;

  run_mode?: number;
  p_level?: number;
}

export interface DeviceService {
  state?: DeviceServiceState | null;
  deviceType: string;
}

/** Devices of one type in one state. */
export interface AutomationDevices {
  entityInfo: EntityInfo[];
  service?: DeviceService | null;
}

export interface TimeOfDay {
  /** Decimal text without a leading zero. */
  hour: string;
  minute: string;
  second: string;
}

interface SunShift {
  /** A sign and whole minutes in triggers, the sign alone in conditions. */
  offset?: string | null;
  /** 1 is Monday, 7 is Sunday. */
  dayOfWeek?: number[] | null;
}

interface SunPosition {
  latitude: number;
  longitude: number;
  timeZone: string;
}

type SunEvent = SunPosition &
  ({ sunRise: SunShift; sunSet?: undefined } | { sunSet: SunShift; sunRise?: undefined });

/** Exactly one of the three kinds. */
type OneKind<Timer> =
  | { timer: Timer; sun?: undefined; device?: undefined }
  | { sun: SunEvent; timer?: undefined; device?: undefined }
  | { device: AutomationDevices; timer?: undefined; sun?: undefined };

/** `Times` says when on its days. */
export type AutomationMoment<Times> = { name: string } & OneKind<
  Times & { dayOfWeek?: number[] | null; timeZone: string }
>;

export type AutomationTrigger = AutomationMoment<TimeOfDay>;

/** The window may run over midnight. */
export interface TimeWindow {
  after: TimeOfDay;
  before: TimeOfDay;
}

export type AutomationCondition = AutomationMoment<TimeWindow>;

export interface AutomationAction extends AutomationDevices {
  name: string;
  audio?: { natureSound?: unknown };
}

/** A rule that the cloud's automation service runs. */
export interface Automation {
  id: string;
  name: string;
  isEnabled: boolean;
  triggers: AutomationTrigger[];
  actions: AutomationAction[];
  conditions: AutomationCondition[];
  /** Present when an action plays a nature sound. */
  soundEnabled?: boolean;
}
