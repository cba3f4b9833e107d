import { phasesToCommands } from '#/devices/effects/airPuvraScenarios';
import type { Effect } from '#/devices/effects/effect';
import { AirPuvraPower } from '#/devices/effects/runningModes';
import type { ScheduleTask } from '#/devices/schedules/scheduleTask';
import { VacuumCleanerWorkingModes } from '#/devices/vacuum';

/** A task to convert to commands. All parts are optional, because a stored task may be from an older or newer app. */
export interface ConvertibleTask
  extends Partial<Pick<ScheduleTask, 'lampTask' | 'vacuumCleanerTask' | 'airPuvraTask'>> {
  fishFeederTask?: { feedAmount: number };
}

/** Converts a task to the commands of one kind of device. */
export type TaskText = (task: ConvertibleTask, effects: readonly Effect[]) => string;

/** How long a lamp takes to fade to its new brightness, in milliseconds. The task's next command runs after that. */
const FADE = 500;
const PURIFIER_OFF = `rm ${AirPuvraPower.OFF} 0;`;

const sceneText = (id: number, effects: readonly Effect[]): string | undefined =>
  effects.find((effect) => effect.id === id)?.commands;

/** Older boards play a scene at the scene's own brightness. On newer boards, the task's brightness is set first. */
const lampText =
  ({ brightnessWithScene }: { brightnessWithScene: boolean }): TaskText =>
  ({ lampTask }, effects) => {
    if (!lampTask) return '';
    const { power, brightness, sceneId } = lampTask;
    const parts: string[] = [];
    if (power !== undefined) parts.push(`s ${power ? 1 : 0};`);
    if (brightness && (brightnessWithScene || !sceneId)) {
      parts.push(`gbr ${Math.floor((brightness * 255) / 100)} ${FADE};p ${FADE};`);
    }
    if (sceneId) {
      const scene = sceneText(sceneId, effects);
      if (scene) parts.push(scene);
      // Repeats the scene. If a brightness was set, the pause after it is repeated as well, which does no harm.
      parts.push(`l ${parts.length};`);
    }
    return parts.join('');
  };

export const olderLampText = lampText({ brightnessWithScene: false });
export const newerLampText = lampText({ brightnessWithScene: true });

export const vacuumText: TaskText = ({ vacuumCleanerTask }) => {
  if (!vacuumCleanerTask) return '';
  const { dock, start, mode, suctionPower, beeping } = { mode: 0, suctionPower: 0, ...vacuumCleanerTask };
  return [
    dock !== undefined && `w ${VacuumCleanerWorkingModes.CHARGE_GO};`,
    start !== undefined && `s ${start ? 1 : 0};`,
    mode && `w ${mode};`,
    suctionPower && `sp ${suctionPower};`,
    beeping && 'b 1;',
  ]
    .filter(Boolean)
    .join('');
};

export const purifierText: TaskText = ({ airPuvraTask }, effects) => {
  if (!airPuvraTask?.power) return PURIFIER_OFF;
  const { runningModeActive, runningMode, duration, sceneId, powerOffOption } = airPuvraTask;
  const mode = runningModeActive ? runningMode : sceneId ? undefined : AirPuvraPower.ON;
  const run = mode && duration ? phasesToCommands([{ runningMode: mode, duration }]) : '';
  const scenario = runningModeActive || !sceneId ? '' : (sceneText(sceneId, effects) ?? '');
  return run + scenario + (powerOffOption ? PURIFIER_OFF : '');
};

export const fishFeederText: TaskText = ({ fishFeederTask }) =>
  fishFeederTask ? `fq ${fishFeederTask.feedAmount};` : '';
