import { mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';

const cloud = fileURLToPath(new URL('../simulated-home/cloud', import.meta.url));

function readIfExists(path: string): string | undefined {
  try {
    return readFileSync(path, 'utf8');
  } catch {
    return undefined;
  }
}

/**
 * Writes a JSON file that the simulated cloud serves, and returns whether it has changed. The file is replaced as a
 * whole, so that a cloud or test never reads half of it.
 */
export function writeServed(name: string, content: unknown): boolean {
  const path = join(cloud, name);
  const text = `${JSON.stringify(content, null, 2)}\n`;
  if (readIfExists(path) === text) return false;
  mkdirSync(dirname(path), { recursive: true });
  const temporaryPath = `${path}.${process.pid}`;
  writeFileSync(temporaryPath, text);
  renameSync(temporaryPath, path);
  return true;
}
