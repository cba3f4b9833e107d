/** While a slider is dragged, its value is passed on at most once in this time. */
export const SLIDER_THROTTLE_TIME = 200;

/** A value from outside moves the knob once no newer one came for this long, and as slowly. */
export const SLIDER_UPDATE_TIME = 100;
