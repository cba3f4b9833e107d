import type { DeviceRef } from '../deviceRef';

/*
 * This app writes all fields that apply. Other clients of the cloud may leave some out or write null. Their automations
 * are sent back unchanged.
 */

/** A device in an automation. */
export type EntityInfo = DeviceRef;

/** A state that an action sets, or that a trigger or condition checks. Keys that don't apply are missing. */
export interface DeviceServiceState {
  status?: 'on' | 'off';
  brightness?: { percentage: number };
  /** In kelvin. */
  temperature?: number;
  color?: { red: number; green: number; blue: number };
  sceneId?: number;
  /** In milliseconds: `in` for switching on, `out` for switching off. */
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

/** Devices of the same type, and one state for all of them. */
export interface AutomationDevices {
  entityInfo: EntityInfo[];
  service?: DeviceService | null;
}

export interface TimeOfDay {
  /** A number as text, without a leading zero. */
  hour: string;
  minute: string;
  second: string;
}

interface SunSchedule {
  /** Minutes before ("-15") or after ("+15") the sunrise or sunset. In conditions, only "-" or "+". */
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
  ({ sunRise: SunSchedule; sunSet?: undefined } | { sunSet: SunSchedule; sunRise?: undefined });

/** Exactly one of `timer`, `sun` and `device`. */
type OneKind<Timer> =
  | { timer: Timer; sun?: undefined; device?: undefined }
  | { sun: SunEvent; timer?: undefined; device?: undefined }
  | { device: AutomationDevices; timer?: undefined; sun?: undefined };

/** A trigger or a condition. `Times` is the time of day of a trigger, or the time window of a condition. */
export type AutomationCriterion<Times> = { name: string } & OneKind<
  Times & { dayOfWeek?: number[] | null; timeZone: string }
>;

export type AutomationTrigger = AutomationCriterion<TimeOfDay>;

/** A part of the day, which can go past midnight. */
export interface TimeWindow {
  after: TimeOfDay;
  before: TimeOfDay;
}

export type AutomationCondition = AutomationCriterion<TimeWindow>;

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
  /** Missing unless an action plays a nature sound. */
  soundEnabled?: boolean;
}
