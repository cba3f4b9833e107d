/** The shortest time between two values that a slider reports while it is dragged, in milliseconds. */
export const SLIDER_THROTTLE_TIME = 200;

/**
 * How long a slider waits for newer values from outside before its knob moves, and how long the movement takes, in
 * milliseconds.
 */
export const SLIDER_UPDATE_TIME = 100;
