import { beforeEach, describe, expect, it, vi } from 'vitest';

/** The app's key-value storage. It contains the admin's choices. */
let stored: Record<string, string>;
vi.mock('#/platform/storage', () => ({
  openStorage: () => ({ getItem: async (key: string) => stored[key] ?? null }),
}));
let buildSettings: Record<string, string>;
vi.mock('#/platform/buildSettings', () => ({
  getBuildSetting: (key: string) => buildSettings[key] || undefined,
}));

const production = { api: 'https://api.home', mqttHost: 'mqtt.home', mqttPort: 8883 };
const test = { api: 'https://api.test', mqttHost: 'mqtt.test', mqttPort: 8883 };
const local = { api: 'http://10.0.0.1:3000', mqttHost: '10.0.0.1', mqttPort: 1883 };
const developerMachine = { api: 'http://10.0.0.7:3999', mqttHost: '10.0.0.7', mqttPort: 1999 };
const storedDeveloperMachine = {
  LOCAL_API_ADRESS: '10.0.0.7',
  LOCAL_API_PORT: '3999',
  LOCAL_API_MQTT_PORT: '1999',
};

beforeEach(() => {
  vi.resetModules();
  stored = {};
  buildSettings = {
    API_URL_PRODUCTION: production.api,
    API_URL_TEST: test.api,
    API_URL_LOCAL: local.api,
    MQTT_HOST_PRODUCTION: production.mqttHost,
    MQTT_HOST_TEST: test.mqttHost,
    MQTT_HOST_LOCAL: local.mqttHost,
  };
});

describe('the cloud that the app uses', () => {
  it.each([
    ['is that of a "production" build', { build: 'production', expected: production }],
    ['is that of a "test" build', { build: 'test', expected: test }],
    ['is the "production" one if the build names none', { build: '', expected: production }],
  ])('%s', async (_, { build, expected }) => {
    buildSettings.ENVIRONMENT = build;
    expect(await readCloud()).toEqual(expected);
  });

  it.each([
    ['is the one that the admin has chosen', { choice: 'test', expected: test }],
    ['can be a local one', { choice: 'local', expected: local }],
  ])('%s', async (_, { choice, expected }) => {
    buildSettings.ENVIRONMENT = 'production';
    stored['tovra-env'] = choice;
    expect(await readCloud()).toEqual(expected);
  });

  it.each([
    ['that of the build if the admin’s choice is empty', { choice: '', expected: test }],
    [
      'the "production" one if the admin’s choice is unknown',
      { choice: 'constructor', expected: production },
    ],
  ])('is %s', async (_, { choice, expected }) => {
    buildSettings.ENVIRONMENT = 'test';
    stored['tovra-env'] = choice;
    expect(await readCloud()).toEqual(expected);
  });

  it('can run on the developer machine that the admin has entered', async () => {
    buildSettings.ENVIRONMENT = 'production';
    stored = { 'tovra-env': 'local', ...storedDeveloperMachine };
    expect(await readCloud()).toEqual(developerMachine);
  });

  it('is that of the build in a "local" build, whatever the admin has entered', async () => {
    buildSettings.ENVIRONMENT = 'local';
    stored = storedDeveloperMachine;
    expect(await readCloud()).toEqual(local);
  });
});

it('admin mode stays locked if the build has no PIN', async () => {
  buildSettings.ADMIN_PIN = '';
  const { PIN } = await import('./environment');
  expect(PIN).toBeUndefined();
});

async function readCloud() {
  const { getApiEndpoint, getMqttEndpoint, getMqttEndpointPort } = await import('./environment');
  return {
    api: await getApiEndpoint(),
    mqttHost: await getMqttEndpoint(),
    mqttPort: await getMqttEndpointPort(),
  };
}
