import { createContext } from 'react';

/** Tells sliders that they lie in a list, where a finger that has just come down may want to scroll. */
export const ListContext = createContext({ sliderTouchControl: false });
