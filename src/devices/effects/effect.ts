import type { NatureSound } from '#/core/appConfig/AppConfig';

/** A light effect or an air purifier scenario: a script that runs on the device itself. */
export interface Effect {
  /** Built-in effects have the ids 100 to 142 (light) and 200 to 205 (air purifier). */
  id: number;
  /** The name. For built-in air purifier scenarios, a key that `getScenarioName` translates. */
  label: string;
  /** As "#rrggbb", for the effect's tile. Lamps that play the effect are shown in the last colour. */
  colors: string[];
  commands: string;

  /** Which devices can play the effect: colour lamps, white lamps, the LED shield or the air purifier. */
  rgb_cwww?: boolean;
  cwww?: boolean;
  rgb?: boolean;
  air_purifier?: boolean;

  /** In minutes. An effect without a duration repeats until something else replaces it. */
  duration?: number;
  /** The name of a scene icon. */
  icon?: string;
  /** Starts with the effect if the user has sounds switched on. */
  sound?: NatureSound;
  /** When the current run ends, in seconds since the epoch. 0 or missing if the effect isn't running. */
  running_until?: number;
}
