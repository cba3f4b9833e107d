import { writeFileSync } from 'node:fs';
import { servedSettings } from './assets/servedSettings.ts';

/** Writes the app's remote configuration, as the simulated home's asset host delivers it. */

Object.assign(globalThis, { __BUILD_SETTINGS__: servedSettings });
const { remoteConfigs } = await import('./assets/remoteConfigs.ts');

for (const [name, config] of Object.entries(remoteConfigs))
  writeFileSync(
    new URL(`../simulated-home/cloud/assets/${name}`, import.meta.url),
    `${JSON.stringify(config, null, 2)}\n`,
  );
