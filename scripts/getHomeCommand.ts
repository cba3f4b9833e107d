import { resolve } from 'node:path';

/** Returns the shell command that controls the home whose data is in this folder. */
export function getHomeCommand(folder: string): string {
  const path = resolve(folder);
  if (path === resolve('.data', 'home')) return 'npm run home';
  const quotedPath = /^[\w./-]+$/.test(path) ? path : `'${path.replaceAll("'", `'\\''`)}'`;
  return `HOME_FOLDER=${quotedPath} npm run home`;
}
