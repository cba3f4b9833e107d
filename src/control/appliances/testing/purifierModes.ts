import { page } from 'vitest/browser';

/** The run modes of an air purifier: values of `run_mode`. At `AT_FAN_LEVEL`, the purifier runs at its fan level. */
export const AT_FAN_LEVEL = 0;
export const SMART = 1;
export const SLEEP = 2;
export const PET = 3;

/** The fan levels of an air purifier: values of `p_level`. */
export const BREEZE = 1;
export const GUST = 2;
export const STORM = 3;

/** Returns the button of a run mode or fan level by its text, such as "Gust mode". */
export const modeButton = (name: string) => page.getByRole('button', { name });

/** Returns the texts of the highlighted buttons. */
export const getHighlighted = () =>
  [...document.querySelectorAll('[aria-pressed=true]')].map((button) => button.getAttribute('aria-label'));
