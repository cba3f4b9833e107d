import type { Locale } from '../src/i18n/tables.ts';
import { servedSettings } from './assets/servedSettings.ts';
import { writeServed } from './writeServed.ts';

/**
 * Creates the files that the simulated cloud serves, from the app's sources. The sources read the build settings while
 * they are loaded, so they are only imported after the settings are in place.
 */

Object.assign(globalThis, { __BUILD_SETTINGS__: servedSettings });
const { localConfigs } = await import('../src/devices/products/productConfigs/localConfigs.ts');
const { scenes } = await import('../src/devices/effects/effectsSlice.ts');
const { supportedLocales } = await import('../src/i18n/tables.ts');
const { remoteConfigs } = await import('./assets/remoteConfigs.ts');
const { serverTable } = await import('./serverTexts.ts');

writeServed('devices/productConfigs.json', Object.values(localConfigs));
// Every new account starts with the scenes of a newly installed app.
writeServed('accounts/scenes.json', scenes);
for (const [name, config] of Object.entries(remoteConfigs)) writeServed(`assets/${name}`, config);

const changed = (Object.keys(supportedLocales) as Locale[]).filter((locale) =>
  writeServed(`translations/${locale}/translations.json`, serverTable(locale)),
);
// Apps download the texts again when this time has changed.
if (changed.length > 0) writeServed('translations/index.json', { updatedAt: new Date().toISOString() });
