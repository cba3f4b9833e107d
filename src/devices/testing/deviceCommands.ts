/*
 * Commands in the language that devices store and run. They are written out here, so that tests fail if the app sends
 * anything else. The protocol page explains the words.
 */

/** The start of a routine that runs from Monday to Friday at 06:30. */
export const WEEKDAYS_AT_6_30 = 'C 30 6 * * 0,1,2,3,4;';

export const SWITCH_ON = 's 1;';

/** Fades to 127 of 255 in half a second, and waits until that is done. */
export const DIM_TO_HALF = 'gbr 127 500;p 500;';

export const SWITCH_PURIFIER_OFF = 'rm 0 0;';
