import { cloudTime } from '#/core/cloudTime';
import { MS_IN_A_MINUTE } from '#/core/time';
import type { Effect } from './effect';
import type { ScenarioPhase } from './effectCommands';
import { RunningModes } from './runningModes';

type Phase = Pick<ScenarioPhase, 'runningMode' | 'duration'>;

/** Converts the phases of a scenario to its script. `convertAirPuvraScenarioCommand` reads it back. */
export const phasesToCommands = (phases: readonly Phase[]): string =>
  phases
    .map(({ runningMode, duration }) => `rm ${runningMode} ${duration};p ${duration * MS_IN_A_MINUTE};`)
    .join('');

/** Returns the current time in seconds since the epoch, the unit in which the end of a scenario is stored. */
export const getCurrentTimestamp = (): number => Math.floor(cloudTime() / 1000);

/** The labels of the built-in scenarios, which are keys of translated texts. */
export const preDefinedScenarioNames: readonly string[] = [
  'good_morning',
  'smoking',
  'deodorizing',
  'meeting',
  'home_way',
  'baby',
];

const scenario = (id: number, label: string, icon: string, ...phases: Phase[]): Effect => ({
  id,
  label,
  colors: ['#ffffff'],
  commands: phasesToCommands(phases),
  air_purifier: true,
  duration: phases.reduce((sum, phase) => sum + phase.duration, 0),
  icon,
});

const pet = (duration: number): Phase => ({ runningMode: RunningModes.PET_MODE, duration });
const gust = (duration: number): Phase => ({ runningMode: RunningModes.LEVEL_2, duration });
const sleep = (duration: number): Phase => ({ runningMode: RunningModes.SLEEP_MODE, duration });

export const airPuvraScenarios: Effect[] = [
  scenario(200, 'good_morning', 'scene_wakeup', pet(10)),
  scenario(201, 'smoking', 'scene_smoking', pet(7), gust(3)),
  scenario(202, 'meeting', 'scene_meeting', sleep(45)),
  scenario(203, 'home_way', 'scene_gohome', pet(10), gust(50)),
  scenario(204, 'baby', 'scene_motherbaby', sleep(60)),
  scenario(205, 'deodorizing', 'scene_smell', pet(10), gust(5)),
];

/** The ids of the built-in scenarios, which can be changed but not deleted. */
export const airPuvraVendorScenarioIds: readonly number[] = airPuvraScenarios.map(({ id }) => id);
