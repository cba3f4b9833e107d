import { page } from 'vitest/browser';

/** Finds a button by its whole name, or by a pattern that matches a part of the name. */
export const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
