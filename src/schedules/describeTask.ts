import type { TFunction } from 'i18next';
import { truthy } from '#/core/lists';
import type { Effect } from '#/devices/effects/effect';
import type {
  AirPuvraTask,
  LampTask,
  ScheduleTask,
  VacuumCleanerTask,
} from '#/devices/schedules/scheduleTask';
import { CleaningModes } from '#/devices/vacuum';
import { getScenarioName } from '#/effects/getScenarioName';

export function describeTask(task: ScheduleTask, effects: readonly Effect[], t: TFunction): string {
  const { lampTask, vacuumCleanerTask, airPuvraTask } = task;
  const parts = [
    ...(lampTask ? describeLamp(lampTask, effects, t) : []),
    ...(vacuumCleanerTask ? describeVacuum(vacuumCleanerTask, t) : []),
    ...(airPuvraTask ? describeAirPuvra(airPuvraTask, effects, t) : []),
  ];
  return parts.filter(truthy).join(', ');
}

type Parts = (string | false | 0 | undefined)[];

const pair = (name: string, value: string | number) => `${name}: ${value}`;
const onOrOff = (isOn: boolean, t: TFunction) => t(isOn ? 'device:on' : 'device:off');
const minutesOf = (minutes: number, t: TFunction) => t('timer:relative_time:minutes', { minutes });

const describeLamp = (
  { power, brightness, sceneId }: LampTask,
  effects: readonly Effect[],
  t: TFunction,
): Parts => [
  pair(t('device:lamp'), onOrOff(power, t)),
  brightness && t('tasks:brightness', { brightness }),
  sceneId && effects.find(({ id }) => id === sceneId)?.label,
];

function describeVacuum(task: VacuumCleanerTask, t: TFunction): Parts {
  const { start, dock, beeping } = task;
  const { mode = 0, suctionPower = 0 } = task.dock ? {} : task;
  return [
    start !== undefined && pair(t('device:vacuum'), t(start ? 'tasks:start_label' : 'tasks:stop_label')),
    CleaningModes[mode] &&
      t('automation:states:mode', { mode: t(`automation:states:modes:${CleaningModes[mode]}`) }),
    suctionPower && pair(t('tasks:suction_power_label'), suctionPower),
    beeping !== undefined && pair(t('tasks:find'), onOrOff(beeping, t)),
    dock !== undefined && pair(t('vacuum:commands:dock'), onOrOff(dock, t)),
  ];
}

function describeAirPuvra(task: AirPuvraTask, effects: readonly Effect[], t: TFunction): Parts {
  const { power, sceneId, runningModeActive, runningMode, duration } = task;
  const state = pair(t('device:air_puvra'), onOrOff(power, t));
  if (!power) return [state];
  const scenario = effects.find(({ id }) => id === sceneId);
  return [
    state,
    runningModeActive &&
      runningMode &&
      t('air_puvra:running_mode', { running_mode: t(`air_puvra:running_modes:${runningMode}`) }),
    scenario && getScenarioName(scenario.label, t),
    scenario && minutesOf(scenario.duration ?? 0, t),
    !sceneId && duration && minutesOf(duration, t),
  ];
}
