import { createContext } from 'react';

/** Whether sliders are inside a list. There, a finger that has just touched a slider may be about to scroll. */
export const ListContext = createContext({ sliderTouchControl: false });
