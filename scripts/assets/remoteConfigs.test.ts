import { expect, it } from 'vitest';
import { remoteAppConfigSchema } from '../../src/core/appConfig/AppConfig.ts';
import { remoteConfigs } from './remoteConfigs.ts';

// The cloud sends the app its news and help pages as a configuration, one for each language.
it.each(Object.entries(remoteConfigs))('the app accepts every field of %s', (_file, config) => {
  const received = JSON.parse(JSON.stringify(config));

  expect(remoteAppConfigSchema.parse(received)).toEqual(received);
});
