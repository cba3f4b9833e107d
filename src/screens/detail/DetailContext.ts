import { createContext, type ReactNode } from 'react';

interface DetailScreen {
  /** Shows an element over the bottom of the screen. Without an argument, removes it. */
  setBottomElement(element?: ReactNode): void;
}

/** Lets widgets place an element over the bottom of their detail screen. Has no effect elsewhere. */
export const DetailContext = createContext<DetailScreen>({ setBottomElement: () => {} });
