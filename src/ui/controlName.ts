import { createContext } from 'react';

/** The text of a row, which names a control at its end that has no text of its own. */
export const ControlName = createContext<string | undefined>(undefined);
