import { readFileSync } from 'node:fs';
import { parseEnv } from 'node:util';
import type { Locale } from '../src/i18n/tables.ts';
import { writeServed } from './writeServed.ts';

/**
 * Writes what the simulated home's translation server delivers. With a change of texts `updatedAt`
 * changes too, so that apps fetch the new tables.
 */

// Some texts hold web addresses, which a build knows from its settings.
const settings = parseEnv(readFileSync(new URL('../app.env', import.meta.url), 'utf8'));
Object.assign(globalThis, { __BUILD_SETTINGS__: settings });
const { serverTable } = await import('./serverTexts.ts');
const { supportedLocales } = await import('../src/i18n/tables.ts');

const changed = (Object.keys(supportedLocales) as Locale[]).filter((locale) =>
  writeServed(`translations/${locale}/translations.json`, serverTable(locale)),
);
if (changed.length > 0) writeServed('translations/index.json', { updatedAt: new Date().toISOString() });
