import { v4 as uuid } from 'uuid';

/** An effect editor adds a step only while the command text is shorter than this. */
export const SCENE_COMMAND_LENGTH_LIMIT = 700;

/** One colour of a light effect; times in milliseconds. What the text lacks is not a number. */
export interface EffectStep {
  red: number;
  green: number;
  blue: number;
  coldWhite: number;
  warmWhite: number;
  brightness: number;
  transition: number;
  duration: number;
  /** Tells the steps of an editor's list apart. */
  key: string;
}

/** One running mode of an air purifier's scenario; the duration in minutes. */
export interface ScenarioPhase {
  runningMode: number;
  duration: number;
  key: string;
}

interface WithCommands {
  commands?: string | null;
}

/** Reads "5ch <red> <green> <blue> <cold> <warm> <brightness> <transition>;p <duration>;" once per step. */
export function convertEffectCommand(effect: WithCommands | null | undefined): EffectStep[] {
  const segments = (effect?.commands ?? '').split(';').map((segment) => segment.split(' '));
  return Array.from({ length: Math.floor(segments.length / 2) }, (_, step) => {
    const color = (position: number) => Number(segments[2 * step]?.[position]);
    return {
      red: color(1),
      green: color(2),
      blue: color(3),
      coldWhite: color(4),
      warmWhite: color(5),
      brightness: color(6),
      transition: color(7),
      duration: Number(segments[2 * step + 1]?.[1]),
      key: uuid(),
    };
  });
}

/** Reads "rm <mode> <minutes>;p <milliseconds>;" once per phase; the pause repeats the minutes. */
export function convertAirPuvraScenarioCommand(
  scenario: WithCommands | null | undefined,
): ScenarioPhase[] | undefined {
  if (typeof scenario?.commands !== 'string') return undefined;
  return scenario.commands
    .split(';')
    .filter(Boolean)
    .filter((_, position) => position % 2 === 0)
    .map((segment) => {
      const [, runningMode = '', duration = ''] = segment.split(' ');
      return {
        runningMode: Number.parseInt(runningMode, 10),
        duration: Number.parseInt(duration, 10),
        key: uuid(),
      };
    });
}

export const getSceneName = (
  id: number | null | undefined,
  effects: readonly { id: number; label: string }[],
): string | undefined => (id ? effects.find((effect) => effect.id === id)?.label : undefined);
