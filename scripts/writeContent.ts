import { execFile } from 'node:child_process';
import { fileURLToPath } from 'node:url';
import { promisify } from 'node:util';

const writer = fileURLToPath(new URL('makeContent.ts', import.meta.url));

/**
 * Generates the files that the simulated cloud serves: texts, scenes, product configurations and remote configurations.
 * They are made from the app's sources and not committed, so this runs for each installation, build and test run. It
 * takes a separate process, because the sources are loaded with different build settings.
 */
export async function writeContent(): Promise<void> {
  await promisify(execFile)(process.execPath, ['--import', 'tsx', writer]);
}

/** Vitest calls the default export before the first test. */
export default writeContent;
