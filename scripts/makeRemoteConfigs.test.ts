import { readFileSync } from 'node:fs';
import { expect, it, vi } from 'vitest';
import { remoteAppConfigSchema } from '../src/core/appConfig/AppConfig.ts';
import { remoteConfigs } from './assets/remoteConfigs.ts';

vi.mock('../src/platform/buildSettings.ts', async () => {
  const { servedSettings } = await import('./assets/servedSettings.ts');
  return { getBuildSetting: (key: string) => servedSettings[key] };
});

it.each(Object.entries(remoteConfigs))(
  '%s holds what the sources say, and loses nothing on its way into the app',
  (name, config) => {
    const file = new URL(`../simulated-home/cloud/assets/${name}`, import.meta.url);
    const served = JSON.parse(readFileSync(file, 'utf8'));
    expect(served, 'npm run content writes it anew').toEqual(JSON.parse(JSON.stringify(config)));
    expect(remoteAppConfigSchema.parse(served)).toEqual(served);
  },
);
