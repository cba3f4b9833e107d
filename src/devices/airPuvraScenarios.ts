import type { Effect } from './effect';
import { RunningModes } from './runningModes';

export type ScenarioCommand = readonly [runningMode: number, minutes: number];

/** The script of an air purifier's phases: each runs one mode for some minutes. */
export const phasesToCommands = (phases: readonly ScenarioCommand[]): string =>
  phases.map(([mode, minutes]) => `rm ${mode} ${minutes};p ${minutes * 60_000};`).join('');

/** Their labels are no names but the keys of texts. */
export const preDefinedScenarioNames: readonly string[] = [
  'good_morning',
  'smoking',
  'deodorizing',
  'meeting',
  'home_way',
  'baby',
];

const scenario = (id: number, label: string, icon: string, phases: readonly ScenarioCommand[]): Effect => ({
  id,
  label,
  colors: ['#ffffff'],
  commands: phasesToCommands(phases),
  air_purifier: true,
  duration: phases.reduce((sum, [, minutes]) => sum + minutes, 0),
  icon,
});

const { LEVEL_2, SLEEP_MODE, PET_MODE } = RunningModes;

/** The air purifier's scenarios that come with the app. */
export const airPuvraScenarios: Effect[] = [
  scenario(200, 'good_morning', 'scene_wakeup', [[PET_MODE, 10]]),
  scenario(201, 'smoking', 'scene_smoking', [
    [PET_MODE, 7],
    [LEVEL_2, 3],
  ]),
  scenario(202, 'meeting', 'scene_meeting', [[SLEEP_MODE, 45]]),
  scenario(203, 'home_way', 'scene_gohome', [
    [PET_MODE, 10],
    [LEVEL_2, 50],
  ]),
  scenario(204, 'baby', 'scene_motherbaby', [[SLEEP_MODE, 60]]),
  scenario(205, 'deodorizing', 'scene_smell', [
    [PET_MODE, 10],
    [LEVEL_2, 5],
  ]),
];

/** They can be changed, but not deleted. */
export const airPuvraVendorScenarioIds: readonly number[] = airPuvraScenarios.map(({ id }) => id);
