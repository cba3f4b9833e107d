import { page } from 'vitest/browser';

/** Finds a button on the open screen. The screens below it are still on the page. */
export const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true }).last();
