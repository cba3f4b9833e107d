import { resolve } from 'node:path';

/** What to type for the home that keeps its data there. */
export function lineForHome(folder: string): string {
  const path = resolve(folder);
  if (path === resolve('.data', 'home')) return 'npm run home';
  const word = /^[\w./-]+$/.test(path) ? path : `'${path.replaceAll("'", `'\\''`)}'`;
  return `HOME_FOLDER=${word} npm run home`;
}
