import { createContext, useContext } from 'react';

export interface ScrollValues {
  /** Vertical offset that was reported last, from 0 to `maxOffset`. */
  offset: number;
  /** The offset has passed `maxOffset`. */
  visible: boolean;
  opacity: number;
  maxOffset: number;
}

export interface ScrollActions {
  updateOffset(offset: number): void;
  reset(): void;
}

/** Apart from the values, so that a scroll view isn't redrawn by its own reports. */
export const ScrollActionsContext = createContext<ScrollActions>({ updateOffset: () => {}, reset: () => {} });
export const ScrollValuesContext = createContext<ScrollValues>({
  offset: 0,
  visible: false,
  opacity: 0,
  maxOffset: 0,
});

/** Describes the scroll view that moved last. */
export const useScroller = (): ScrollValues & ScrollActions => ({
  ...useContext(ScrollValuesContext),
  ...useContext(ScrollActionsContext),
});

/** Takes the scroll view around a component back to its beginning. */
export const ScrollToTopContext = createContext<() => void>(() => {});
