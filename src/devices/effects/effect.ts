import type { NatureSound } from '#/core/appConfig/AppConfig';

/** A light effect or an air purifier's scenario: a script that the device runs by itself. */
export interface Effect {
  /** Built in are 100 to 142 (light) and 200 to 205 (air purifier). */
  id: number;
  /** For the scenarios that came with the app the last part of a text's key. */
  label: string;
  /** "#rrggbb", first to last. In the last one a lamp is drawn that plays the effect. */
  colors: string[];
  commands: string;

  /** The families that offer it: lamps with colours, white lamps, the LED shield, the air purifier. */
  rgb_cwww?: boolean;
  cwww?: boolean;
  rgb?: boolean;
  air_purifier?: boolean;

  /** Minutes. An effect without one goes round until something else replaces it. */
  duration?: number;
  /** Name of a scene icon. */
  icon?: string;
  /** Starts with the effect while the user has sounds switched on. */
  sound?: NatureSound;
  /** Seconds since the epoch; 0 or absent while it does not run. */
  running_until?: number;
}
