import { beforeEach, describe, expect, it, vi } from 'vitest';
import { storedTexts } from './testing/fakeStorage';

// Each build belongs to the production cloud, the test cloud or a local cloud. The admin can choose another one in the app.

let buildSettings: Record<string, string>;
vi.mock('#/platform/buildSettings', () => ({
  getBuildSetting: (key: string) => buildSettings[key] || undefined,
}));
vi.mock('#/platform/storage', () => import('./testing/fakeStorage'));

// The ports are fixed. The build settings only contain the addresses.
const productionCloud = { api: 'https://api.home', mqttHost: 'mqtt.home', mqttPort: 8883 };
const testCloud = { api: 'https://api.test', mqttHost: 'mqtt.test', mqttPort: 8883 };
const localCloud = { api: 'http://10.0.0.1:3000', mqttHost: '10.0.0.1', mqttPort: 1883 };

beforeEach(() => {
  storedTexts.clear();
  buildSettings = {
    API_URL_PRODUCTION: productionCloud.api,
    API_URL_TEST: testCloud.api,
    API_URL_LOCAL: localCloud.api,
    MQTT_HOST_PRODUCTION: productionCloud.mqttHost,
    MQTT_HOST_TEST: testCloud.mqttHost,
    MQTT_HOST_LOCAL: localCloud.mqttHost,
  };
});

/** Returns the addresses that a build uses if the admin has made this choice. */
async function findCloud({ build, choice }: { build: string; choice?: string }) {
  buildSettings.ENVIRONMENT = build;
  if (choice !== undefined) storedTexts.set('tovra-env', choice);
  const { getApiEndpoint, getMqttEndpoint, getMqttEndpointPort } = await startApp();
  return {
    api: await getApiEndpoint(),
    mqttHost: await getMqttEndpoint(),
    mqttPort: await getMqttEndpointPort(),
  };
}

const NAME_THAT_EVERY_OBJECT_HAS = 'constructor';

it.each([
  ['a "production" build uses the production cloud', { build: 'production', cloud: productionCloud }],
  ['a "test" build uses the test cloud', { build: 'test', cloud: testCloud }],
  ['a build without a name uses the production cloud', { build: '', cloud: productionCloud }],
  ['the admin can choose the test cloud', { build: 'production', choice: 'test', cloud: testCloud }],
  ['the admin can choose a local cloud', { build: 'production', choice: 'local', cloud: localCloud }],
  ['an empty choice changes nothing', { build: 'test', choice: '', cloud: testCloud }],
  [
    'an unknown choice leads to the production cloud',
    { build: 'test', choice: NAME_THAT_EVERY_OBJECT_HAS, cloud: productionCloud },
  ],
])('%s', async (_, { cloud, ...settings }) => {
  expect(await findCloud(settings)).toEqual(cloud);
});

describe('the address of a developer’s machine, which the admin has entered,', () => {
  beforeEach(() => {
    storedTexts.set('LOCAL_API_ADRESS', '10.0.0.7'); // the app spells it like this
    storedTexts.set('LOCAL_API_PORT', '3999');
    storedTexts.set('LOCAL_API_MQTT_PORT', '1999');
  });

  it('replaces that of the local cloud', async () => {
    const cloud = await findCloud({ build: 'production', choice: 'local' });
    expect(cloud).toEqual({ api: 'http://10.0.0.7:3999', mqttHost: '10.0.0.7', mqttPort: 1999 });
  });

  it('is ignored by a "local" build, which has its own', async () => {
    expect(await findCloud({ build: 'local', choice: 'local' })).toEqual(localCloud);
  });
});

// Without a PIN, admin mode is locked. An empty PIN would be easy to enter.
it('an empty PIN in the build settings counts as missing', async () => {
  buildSettings.ADMIN_PIN = '';
  const { PIN } = await startApp();
  expect(PIN).toBeUndefined();
});

/** Reads the build settings again, as a new run of the app does. */
async function startApp() {
  vi.resetModules();
  return import('./environment');
}
