import { mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';

const cloud = fileURLToPath(new URL('../simulated-home/cloud', import.meta.url));

function readIfThere(path: string): string | undefined {
  try {
    return readFileSync(path, 'utf8');
  } catch {
    return undefined;
  }
}

/**
 * Writes a JSON file that the simulated cloud serves, and tells whether it changed. A cloud or test
 * that reads it meanwhile finds the old file or the new one, never half of it.
 */
export function writeServed(name: string, content: unknown): boolean {
  const path = join(cloud, name);
  const text = `${JSON.stringify(content, null, 2)}\n`;
  if (readIfThere(path) === text) return false;
  mkdirSync(dirname(path), { recursive: true });
  const draft = `${path}.${process.pid}`;
  writeFileSync(draft, text);
  renameSync(draft, path);
  return true;
}
