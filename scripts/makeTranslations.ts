import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { parseEnv } from 'node:util';

/**
 * Writes what the simulated home's translation server delivers. With a change of texts `updatedAt`
 * changes too, so that apps fetch the new tables.
 */

const root = fileURLToPath(new URL('..', import.meta.url));
const folder = join(root, 'simulated-home/cloud/translations');

// Some texts hold web addresses, which a build knows from its settings.
Object.assign(globalThis, { __BUILD_SETTINGS__: parseEnv(readFileSync(join(root, 'app.env'), 'utf8')) });
const { serverTable } = await import('./serverTexts.ts');

function write(name: string, content: unknown): boolean {
  const path = join(folder, name);
  const text = `${JSON.stringify(content, null, 2)}\n`;
  if (existsSync(path) && readFileSync(path, 'utf8') === text) return false;
  mkdirSync(dirname(path), { recursive: true });
  writeFileSync(path, text);
  return true;
}

const changed = (['de', 'en'] as const).filter((locale) =>
  write(`${locale}/translations.json`, serverTable(locale)),
);
if (changed.length > 0) write('index.json', { updatedAt: new Date().toISOString() });
