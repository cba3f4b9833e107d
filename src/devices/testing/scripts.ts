/*
 * Writes the scripts that devices store and run. This uses none of the app's own code, so that tests fail if the app
 * writes anything else. The protocol page explains the commands.
 */

/** The start of a routine that runs from Monday to Friday at 06:30. */
export const WEEKDAYS_AT_6_30 = 'C 30 6 * * 0,1,2,3,4;';

export const SWITCH_ON = 's 1;';

export const SWITCH_OFF = 's 0;';

/** Fades to 127 of 255 in half a second, and waits until that is done. */
export const DIM_TO_HALF = 'gbr 127 500;p 500;';

/** Jumps back to this command, again and again. The schedule at the start of a routine or timer is command 0. */
export const repeatFromCommand = (number: number) => `l ${number};`;

export const SWITCH_PURIFIER_OFF = 'rm 0 0;';

const purifierModes = { breeze: 2, gust: 3, storm: 4, automatic: 5, sleep: 6, pet: 7 };

interface PurifierPhase {
  mode: keyof typeof purifierModes;
  minutes: number;
}

/** Returns the commands for one phase of an air purifier's scene. */
export const purifierPhase = ({ mode, minutes }: PurifierPhase): string =>
  `rm ${purifierModes[mode]} ${minutes};p ${minutes * 60_000};`;
