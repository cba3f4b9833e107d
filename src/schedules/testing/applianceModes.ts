/*
 * Numbers that stand for modes of vacuums and air purifiers. They are written out here instead of taken from the app, so
 * that tests fail if the app uses other ones.
 */

// Vacuums
export const SMART_MODE = 3;
export const SPIRAL_MODE = 6;
export const RETURN_TO_DOCK = 9;

export const STRONG_SUCTION = 1;
export const NORMAL_SUCTION = 3;
export const MAX_SUCTION = 4;

// Air purifiers, in the tasks of routines and timers. Automations use other numbers for the same modes.
export const LOWEST_FAN_LEVEL = 2;
export const GUST_MODE = 3;
export const AUTOMATIC_MODE = 5;
export const SLEEP_MODE = 6;
