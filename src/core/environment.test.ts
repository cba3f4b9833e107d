import { beforeEach, describe, expect, it, vi } from 'vitest';
import { storedTexts } from './testing/fakeStorage';

/*
 * Each build belongs to one of three clouds: "production", "test" or "local". The admin can choose another one in the
 * app, which the phone stores.
 */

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

it.each([
  ['a "production" build uses the production cloud', { build: 'production', cloud: productionCloud }],
  ['a "test" build uses the test cloud', { build: 'test', cloud: testCloud }],
  ['a build without a name uses the production cloud', { build: '', cloud: productionCloud }],
])('%s', async (_, { build, cloud }) => {
  buildSettings.ENVIRONMENT = build;
  expect(await readCloud()).toEqual(cloud);
});

describe('the admin', () => {
  it.each([
    ['can choose the test cloud', { build: 'production', choice: 'test', cloud: testCloud }],
    ['can choose a local cloud', { build: 'production', choice: 'local', cloud: localCloud }],
    ['gets the cloud of the build if nothing was chosen', { build: 'test', choice: '', cloud: testCloud }],
    // "constructor" is a field of every object, so it must not be found in a table of clouds.
    [
      'gets the production cloud for an unknown choice, even in a "test" build',
      { build: 'test', choice: 'constructor', cloud: productionCloud },
    ],
  ])('%s', async (_, { build, choice, cloud }) => {
    buildSettings.ENVIRONMENT = build;
    chooseInApp(choice);
    expect(await readCloud()).toEqual(cloud);
  });

  describe('who has entered the address of a developer’s machine', () => {
    beforeEach(() => {
      storedTexts.set('LOCAL_API_ADRESS', '10.0.0.7'); // the app spells it like this
      storedTexts.set('LOCAL_API_PORT', '3999');
      storedTexts.set('LOCAL_API_MQTT_PORT', '1999');
    });

    it('can use the cloud on that machine', async () => {
      buildSettings.ENVIRONMENT = 'production';
      chooseInApp('local');
      expect(await readCloud()).toEqual({
        api: 'http://10.0.0.7:3999',
        mqttHost: '10.0.0.7',
        mqttPort: 1999,
      });
    });

    it('can’t use that address in a "local" build, which has its own', async () => {
      buildSettings.ENVIRONMENT = 'local';
      expect(await readCloud()).toEqual(localCloud);
    });
  });
});

// Without a PIN, admin mode is locked. An empty PIN would be easy to enter.
it('an empty PIN in the build settings counts as missing', async () => {
  buildSettings.ADMIN_PIN = '';
  const { PIN } = await startApp();
  expect(PIN).toBeUndefined();
});

/** Stores a cloud as the admin's choice. */
function chooseInApp(name: string) {
  storedTexts.set('tovra-env', name);
}

/** Reads the build settings again, as a new run of the app does. */
async function startApp() {
  vi.resetModules();
  return import('./environment');
}

async function readCloud() {
  const { getApiEndpoint, getMqttEndpoint, getMqttEndpointPort } = await startApp();
  return {
    api: await getApiEndpoint(),
    mqttHost: await getMqttEndpoint(),
    mqttPort: await getMqttEndpointPort(),
  };
}
