import { servedSettings } from './assets/servedSettings.ts';
import { writeServed } from './writeServed.ts';

/** Writes the scenes that every new account starts with: the ones of a newly installed app. */

Object.assign(globalThis, { __BUILD_SETTINGS__: servedSettings });
const { scenes } = await import('../src/devices/effects/effectsSlice.ts');

writeServed('accounts/scenes.json', scenes);
