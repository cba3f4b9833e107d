import { page } from 'vitest/browser';

/** Finds the button with exactly this name. */
export const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
