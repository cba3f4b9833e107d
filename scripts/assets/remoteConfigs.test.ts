import { expect, it, vi } from 'vitest';
import { remoteAppConfigSchema } from '../../src/core/appConfig/AppConfig.ts';
import { remoteConfigs } from './remoteConfigs.ts';

vi.mock('../../src/platform/buildSettings.ts', async () => {
  const { servedSettings } = await import('./servedSettings.ts');
  return { getBuildSetting: (key: string) => servedSettings[key] };
});

it.each(Object.entries(remoteConfigs))('%s is read by the app without any losses', (_name, config) => {
  const served = JSON.parse(JSON.stringify(config));
  expect(remoteAppConfigSchema.parse(served)).toEqual(served);
});
