import { createContext } from 'react';

/** The label of the surrounding row. Screen readers also use it as the name of controls without their own text. */
export const ControlNameContext = createContext<string | undefined>(undefined);
