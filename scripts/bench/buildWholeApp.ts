import { join } from 'node:path';
import { build } from 'vite';

let built: Promise<string> | undefined;

/** The folder with the app as users have it; it is built for the first measurement that asks. */
export function buildWholeApp(folder: string): Promise<string> {
  const outDir = join(folder, 'whole-app');
  built ??= build({ logLevel: 'warn', build: { outDir, emptyOutDir: true } }).then(() => outDir);
  return built;
}
