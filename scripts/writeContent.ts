import { execFile } from 'node:child_process';
import { fileURLToPath } from 'node:url';
import { promisify } from 'node:util';

const writer = fileURLToPath(new URL('makeContent.ts', import.meta.url));

/**
 * Writes the texts, scenes, product configurations and remote configurations that the simulated cloud serves,
 * from the app's sources. None of it is committed: installing, building and testing call this. The writer reads the
 * sources with settings of its own, and so wants a process of its own.
 */
export async function writeContent(): Promise<void> {
  await promisify(execFile)(process.execPath, ['--import', 'tsx', writer]);
}

/** The tests call it before the first of them. */
export default writeContent;
