import { createContext, type ReactNode } from 'react';

interface DetailScreen {
  /** Puts one element at the bottom of the screen, or takes it away. */
  setBottomElement(element?: ReactNode): void;
}

/** How a detail widget reaches the screen around it; elsewhere nothing comes of it. */
export const DetailContext = createContext<DetailScreen>({ setBottomElement: () => {} });
