import { createContext, useContext } from 'react';

export interface ScrollValues {
  /** The last reported vertical offset, from 0 to `maxOffset`. */
  offset: number;
  /** Whether the view is scrolled further than `maxOffset`. */
  visible: boolean;
  opacity: number;
  maxOffset: number;
}

export interface ScrollActions {
  updateOffset(offset: number): void;
  reset(): void;
}

/** Provides the functions separately from the values, so that a scroll view doesn't render again when it scrolls. */
export const ScrollActionsContext = createContext<ScrollActions>({ updateOffset: () => {}, reset: () => {} });
export const ScrollValuesContext = createContext<ScrollValues>({
  offset: 0,
  visible: false,
  opacity: 0,
  maxOffset: 0,
});

/** Returns the state of the scroll view that moved last, and the functions that change it. */
export const useScroller = (): ScrollValues & ScrollActions => ({
  ...useContext(ScrollValuesContext),
  ...useContext(ScrollActionsContext),
});

export const ScrollToTopContext = createContext<() => void>(() => {});
