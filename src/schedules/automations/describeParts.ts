import type { TFunction } from 'i18next';
import type { NamedColor } from '#/core/appConfig/AppConfig';
import { rgbToHex } from '#/core/colors/colorTexts';
import { truthy } from '#/core/lists';
import type { Effect } from '#/devices/effects/effect';
import { getSceneName } from '#/devices/effects/effectCommands';
import { DevicePowerStatus } from '#/devices/products/deviceTypes';
import type {
  AutomationAction,
  AutomationCondition,
  AutomationTrigger,
  DeviceService,
  TimeOfDay,
} from '#/devices/schedules/automation';
import {
  CleaningModes,
  CleaningStatus,
  SuctionPowerLevels,
  VacuumCleanerWorkingModes,
} from '#/devices/vacuum';
import { getScenarioName } from '#/effects/getScenarioName';
import { formatTime } from '#/i18n/dates';
import { describeDays } from '../describeDays';
import type { Presets } from './buildAutomationDevices';

export interface DescriptionData extends Presets {
  effects: readonly Effect[];
  localText(texts: NamedColor['label']): string;
  t: TFunction;
}

export const describeAction = ({ audio, service }: AutomationAction, data: DescriptionData): string =>
  [audio?.natureSound ? data.t('automation:states:sound') : '', describeState(service?.state, data)]
    .filter(truthy)
    .join(', ');

export function describeTrigger({ timer, sun, device }: AutomationTrigger, data: DescriptionData): string {
  const { t } = data;
  if (sun) {
    const offset = Number.parseInt((sun.sunSet ?? sun.sunRise)?.offset ?? '', 10);
    const minutes = Number.isNaN(offset) ? 5 : Math.abs(offset);
    return ` ${describeSun(sun, t, t('timer:relative_time:minutes', { minutes }))}`;
  }
  if (timer) return `${describeTime(timer)}, ${describeDays(timer.dayOfWeek ?? [], t, true)}`;
  const state = device?.service?.state;
  // A trigger for a vacuum that returns to its dock also contains `cleaning`, which would be wrong in the text.
  const isDocking = state?.working_mode === VacuumCleanerWorkingModes.CHARGE_GO;
  return describeState(isDocking ? { ...state, cleaning: undefined } : state, data);
}

export function describeCondition(
  { timer, sun, device }: AutomationCondition,
  data: DescriptionData,
): string {
  const { t } = data;
  if (sun) return describeSun(sun, t);
  if (!timer) return describeState(device?.service?.state, data);
  const days = describeDays(timer.dayOfWeek ?? [], t, true);
  return `${describeTime(timer.after)} - ${describeTime(timer.before)}, ${days}`;
}

const describeTime = ({ hour, minute }: TimeOfDay) => formatTime(Number(hour), Number(minute));

function describeSun(
  { sunRise, sunSet }: NonNullable<AutomationTrigger['sun']>,
  t: TFunction,
  minutes?: string,
): string {
  const event = sunRise ?? sunSet;
  const side = event?.offset?.startsWith('-') ? 'before' : 'after';
  const distance = minutes ? `minutes_${side}` : side;
  const shift = t(`automation:triggers:${distance}`, { minutes });
  const days = describeDays(event?.dayOfWeek ?? [], t, true);
  return `${shift} ${t(`automation:triggers:${sunRise ? 'sunrise' : 'sunset'}`)}, ${days}`;
}

function describeState(state: DeviceService['state'], data: DescriptionData): string {
  const { status, color, temperature, brightness, sceneId, cleaning, working_mode, suction_power } =
    state ?? {};
  const { colors, temperatures, effects, localText, t } = data;
  const hex = rgbToHex(color);
  const preset = color && colors.find((each) => each.color.toLowerCase() === hex);
  const white = temperatures.find(({ kelvin }) => kelvin === temperature);
  const isDocking = working_mode === VacuumCleanerWorkingModes.CHARGE_GO;
  const scene = getSceneName(sceneId, effects);
  const mode = working_mode && CleaningModes[working_mode];
  const level = suction_power && SuctionPowerLevels[suction_power];
  const parts = [
    status && t(`automation:actions:power_${status === DevicePowerStatus.ON ? 'on' : 'off'}`),
    preset && localText(preset.label),
    white && localText(white.label),
    brightness && t('automation:actions:brightness', { brightness: brightness.percentage }),
    scene && getScenarioName(scene, t),
    cleaning && t(`automation:states:${cleaning === CleaningStatus.ON ? 'start' : 'stop'}`),
    isDocking ? t('vacuum:commands:dock') : mode && t(`automation:states:modes:${mode}`),
    level && t('automation:states:suction', { level: t(`automation:states:levels:${level}`) }),
  ];
  return parts.filter(truthy).join(', ');
}
