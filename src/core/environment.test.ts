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

describe('if the admin has chosen no cloud,', () => {
  it('a "production" build uses the production cloud', async () => {
    expect(await findCloud({ build: 'production' })).toEqual(productionCloud);
  });

  it('a "test" build uses the test cloud', async () => {
    expect(await findCloud({ build: 'test' })).toEqual(testCloud);
  });

  it('a build without a name uses the production cloud', async () => {
    expect(await findCloud({ build: '' })).toEqual(productionCloud);
  });
});

describe('the admin’s choice', () => {
  it('can be the test cloud', async () => {
    expect(await findCloud({ build: 'production', choice: 'test' })).toEqual(testCloud);
  });

  it('can be a local cloud', async () => {
    expect(await findCloud({ build: 'production', choice: 'local' })).toEqual(localCloud);
  });

  it('changes nothing if it is empty', async () => {
    expect(await findCloud({ build: 'test', choice: '' })).toEqual(testCloud);
  });

  it('leads to the production cloud if it is unknown', async () => {
    const nameThatEveryObjectHas = 'constructor';
    expect(await findCloud({ build: 'test', choice: nameThatEveryObjectHas })).toEqual(productionCloud);
  });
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
