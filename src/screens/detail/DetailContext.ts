import { createContext, type ReactNode } from 'react';

interface DetailScreen {
  /** Shows an element over the bottom of the screen. Without an argument, removes it. */
  setBottomElement(element?: ReactNode): void;
}

/** Lets a detail widget change the screen around it. Has no effect outside detail screens. */
export const DetailContext = createContext<DetailScreen>({ setBottomElement: () => {} });
