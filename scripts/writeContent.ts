import { execFile } from 'node:child_process';
import { fileURLToPath } from 'node:url';
import { promisify } from 'node:util';

/** Each reads the app's sources with settings of its own, and so wants a process of its own. */
const WRITERS = ['makeTranslations.ts', 'makeProductConfigs.ts', 'makeRemoteConfigs.ts', 'makeScenes.ts'];

/**
 * Writes the texts, scenes, product configurations and remote configurations that the simulated cloud serves,
 * from the app's sources. None of it is committed: installing, building and testing call this.
 */
export async function writeContent(): Promise<void> {
  const write = (name: string) =>
    promisify(execFile)(process.execPath, ['--import', 'tsx', fileURLToPath(new URL(name, import.meta.url))]);
  await Promise.all(WRITERS.map(write));
}

/** The tests call it before the first of them. */
export default writeContent;

if (process.argv[1] === fileURLToPath(import.meta.url)) await writeContent();
