import { page } from 'vitest/browser';

/** Finds the last button with this name. If other screens are still open below, that is the button of the front screen. */
export const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true }).last();
