import { servedSettings } from './assets/servedSettings.ts';
import { writeServed } from './writeServed.ts';

/** Writes the app's remote configuration, as the simulated home's asset host delivers it. */

Object.assign(globalThis, { __BUILD_SETTINGS__: servedSettings });
const { remoteConfigs } = await import('./assets/remoteConfigs.ts');

for (const [name, config] of Object.entries(remoteConfigs)) writeServed(`assets/${name}`, config);
