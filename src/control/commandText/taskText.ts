import { phasesToCommands } from '#/devices/effects/airPuvraScenarios';
import type { Effect } from '#/devices/effects/effect';
import { AirPuvraPower } from '#/devices/effects/runningModes';
import type { ScheduleTask } from '#/devices/schedules/scheduleTask';
import { VacuumCleanerWorkingModes } from '#/devices/vacuum';

/** A stored task may be older or newer than this app. */
export interface ConvertibleTask
  extends Partial<Pick<ScheduleTask, 'lampTask' | 'vacuumCleanerTask' | 'airPuvraTask'>> {
  fishFeederTask?: { feedAmount: number };
}

/** What the devices of one kind are to do, in their own words. */
export type TaskText = (task: ConvertibleTask, effects: readonly Effect[]) => string;

/** Milliseconds in which a lamp reaches its brightness, and waits for it. */
const FADE = 500;
const PURIFIER_OFF = `rm ${AirPuvraPower.OFF} 0;`;

const sceneText = (id: number, effects: readonly Effect[]): string | undefined =>
  effects.find((effect) => effect.id === id)?.commands;

/** Older boards leave the brightness to the scene, newer ones set it first. */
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
      // Back to the scene's first step. Behind a brightness it is the pause before, which does no harm.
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
