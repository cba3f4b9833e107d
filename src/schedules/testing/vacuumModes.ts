/*
 * Numbers that stand for modes of vacuums. They are written out here instead of taken from the app, so that tests fail if
 * the app uses other ones.
 */

export const SMART_MODE = 3;
export const SPIRAL_MODE = 6;
export const RETURN_TO_DOCK = 9;

export const STRONG_SUCTION = 1;
export const NORMAL_SUCTION = 3;
export const MAX_SUCTION = 4;
