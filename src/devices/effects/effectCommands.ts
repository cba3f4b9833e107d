/** The length in characters from which an effect's script gets no more steps. Devices can't store much more. */
export const SCENE_COMMAND_LENGTH_LIMIT = 700;

/** How long a step of a light effect lasts by default, in milliseconds. */
export const STEP_DURATION = 5000;

/** One colour of a light effect. Times are in milliseconds. */
export interface EffectStep {
  red: number;
  green: number;
  blue: number;
  coldWhite: number;
  warmWhite: number;
  brightness: number;
  transition: number;
  duration: number;
  /** Identifies the step in the list of an editor. */
  key: string;
}

/** One running mode of an air purifier scenario. The duration is in minutes. */
export interface ScenarioPhase {
  runningMode: number;
  duration: number;
  key: string;
}

interface WithCommands {
  commands?: string | null;
}

/** "5ch <red> <green> <blue> <cold> <warm> <brightness> <transition>;p <duration>;". Some clients omit the duration. */
const STEP = /5ch((?: [\d.]+){7})(?:;p ([\d.]+))?/g;

/** Reads the steps of a script, and skips anything else that other clients have written into it. */
export function convertEffectCommand(effect: WithCommands | null | undefined): EffectStep[] {
  const commands = effect?.commands ?? '';
  return Array.from(commands.matchAll(STEP), ([, channels = '', duration = STEP_DURATION]) => {
    const texts = channels.split(' ');
    const color = (position: number) => Number(texts[position]);
    return {
      red: color(1),
      green: color(2),
      blue: color(3),
      coldWhite: color(4),
      warmWhite: color(5),
      brightness: color(6),
      transition: color(7),
      duration: Number(duration),
      key: crypto.randomUUID(),
    };
  });
}

/** Reads the phases of a script, written as "rm <mode> <minutes>;p <milliseconds>;". The duration is given twice. */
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
        key: crypto.randomUUID(),
      };
    });
}

export const getSceneName = (
  id: number | null | undefined,
  effects: readonly { id: number; label: string }[],
): string | undefined => (id ? effects.find((effect) => effect.id === id)?.label : undefined);
