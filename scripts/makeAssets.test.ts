import { readFileSync } from 'node:fs';
import { expect, it } from 'vitest';
import { remoteAppConfigSchema } from '../src/core/appConfig/AppConfig.ts';

it.each(['de', 'en'])(
  'the %s configuration of the asset host loses nothing on its way into the app',
  (language) => {
    const file = new URL(`../simulated-home/cloud/assets/config.${language}.json`, import.meta.url);
    const config = JSON.parse(readFileSync(file, 'utf8'));
    expect(remoteAppConfigSchema.parse(config)).toEqual(config);
  },
);
