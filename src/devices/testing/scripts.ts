/*
 * Writes the scripts that air purifiers store and run. This uses none of the app's own code, so that tests fail if the app
 * writes anything else. The protocol page explains the commands.
 */

const purifierModes = { breeze: 2, gust: 3, storm: 4, automatic: 5, sleep: 6, pet: 7 };

interface PurifierPhase {
  mode: keyof typeof purifierModes;
  minutes: number;
}

/** Returns the commands for one phase of an air purifier's scene. */
export const purifierPhase = ({ mode, minutes }: PurifierPhase): string =>
  `rm ${purifierModes[mode]} ${minutes};p ${minutes * 60_000};`;
