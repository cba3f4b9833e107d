import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { KeyValueStorage } from '#/platform/storage';

const stored = new Map<string, string>();
vi.mock('#/platform/storage', () => ({
  openStorage: (): Partial<KeyValueStorage> => ({ getItem: async (key) => stored.get(key) ?? null }),
}));

const settings: Record<string, string> = {};
vi.mock('#/platform/buildSettings', () => ({ getBuildSetting: (key: string) => settings[key] || undefined }));

const hosts = {
  MQTT_HOST_PRODUCTION: 'mqtt.home',
  MQTT_HOST_TEST: 'mqtt.test',
  MQTT_HOST_LOCAL: '10.0.0.1',
  API_URL_PRODUCTION: 'https://api.home',
  API_URL_TEST: 'https://api.test',
  API_URL_LOCAL: 'http://10.0.0.1:3000',
};
const developerMachine = {
  LOCAL_API_ADRESS: '10.0.0.7',
  LOCAL_API_MQTT_PORT: '1999',
  LOCAL_API_PORT: '3999',
};

async function load(build: string, storage: Record<string, string>) {
  vi.resetModules();
  stored.clear();
  for (const [key, value] of Object.entries(storage)) stored.set(key, value);
  Object.assign(settings, hosts, { ENVIRONMENT: build });
  return import('./environment');
}

describe('the environment', () => {
  beforeEach(() => {
    for (const key of Object.keys(settings)) delete settings[key];
  });

  it.each([
    ['uses the cloud of the build', '', {}, 'mqtt.home', 8883, 'https://api.home'],
    ['ignores an empty choice', 'test', { 'tovra-env': '' }, 'mqtt.test', 8883, 'https://api.test'],
    ["is the admin's choice", 'production', { 'tovra-env': 'test' }, 'mqtt.test', 8883, 'https://api.test'],
    ['replaces odd choices', 'test', { 'tovra-env': 'constructor' }, 'mqtt.home', 8883, 'https://api.home'],
    ['can be local', 'production', { 'tovra-env': 'local' }, '10.0.0.1', 1883, 'http://10.0.0.1:3000'],
    [
      'can use the cloud on a developer machine',
      'production',
      { 'tovra-env': 'local', ...developerMachine },
      '10.0.0.7',
      1999,
      'http://10.0.0.7:3999',
    ],
    [
      'ignores the developer machine in a local build',
      'local',
      developerMachine,
      '10.0.0.1',
      1883,
      'http://10.0.0.1:3000',
    ],
  ])('%s', async (_case, build, storage, host, port, api) => {
    const environment = await load(build, storage);
    expect(await environment.getMqttEndpoint()).toBe(host);
    expect(await environment.getMqttEndpointPort()).toBe(port);
    expect(await environment.getApiEndpoint()).toBe(api);
  });

  it('keeps admin mode locked if the build has no PIN', async () => {
    settings.ADMIN_PIN = '';
    expect((await load('production', {})).PIN).toBeUndefined();
  });
});
