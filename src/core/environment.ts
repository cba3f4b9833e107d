import { getBuildSetting } from '#/platform/buildSettings';
import { createEmitter } from '#/platform/emitter';
import { appAsyncStorage } from './appStorage';

export const EnvironmentType = { production: 'production', test: 'test', local: 'local' } as const;
export type EnvironmentType = (typeof EnvironmentType)[keyof typeof EnvironmentType];

export const ENVIRONMENT = getBuildSetting('ENVIRONMENT') ?? EnvironmentType.production;
export const SENTRY = getBuildSetting('SENTRY_DSN');
export const PIN = getBuildSetting('ADMIN_PIN');
export const ACCOUNT_ENVIRONMENT = getBuildSetting('ACCOUNT_ENVIRONMENT') ?? 'Tovra';
export const ONESIGNAL = getBuildSetting('ONESIGNAL_APP_ID');
export const DEBUG_SERVER_IP = getBuildSetting('DEBUG_SERVER_IP');
export const CONSOLE_TAG_COLOR = getBuildSetting('CONSOLE_TAG_COLOR') ?? 'FgWhite';
export const PING_SERVER_URL = getBuildSetting('DEFAULT_PING_SERVER_URL') ?? '';
export const TRACE_ENCRYPTION_KEY = getBuildSetting('TRACE_ENCRYPTION_KEY') ?? '';
export const TRACE_ENCRYPTION_IV = getBuildSetting('TRACE_ENCRYPTION_IV') ?? '';

/** Origins that may receive an authorisation code for the user's account. Separated by spaces in the setting. */
export const ALEXA_REDIRECT_ORIGINS: readonly string[] = (getBuildSetting('ALEXA_REDIRECT_ORIGINS') ?? '')
  .split(' ')
  .filter((address) => URL.canParse(address))
  .map((address) => new URL(address).origin);

/** Not used: texts always follow the phone's font size. */
export const DISABLE_FONT_SCALING = true;

// Storage keys of the admin's choices.
const ASYNC_STORAGE_ENV = 'tovra-env';
export const LOCAL_API_ADRESS_KEY = 'LOCAL_API_ADRESS';
export const LOCAL_API_MQTT_PORT_KEY = 'LOCAL_API_MQTT_PORT';
export const LOCAL_API_PORT_KEY = 'LOCAL_API_PORT';

type PerEnvironment<T> = Readonly<Record<EnvironmentType, T>>;

const hostsOf = (kind: 'API_URL' | 'MQTT_HOST'): PerEnvironment<string> => ({
  test: getBuildSetting(`${kind}_TEST`) ?? '',
  production: getBuildSetting(`${kind}_PRODUCTION`) ?? '',
  local: getBuildSetting(`${kind}_LOCAL`) ?? '',
});

export const ApiEndpoint = hostsOf('API_URL');
export const MqttEndpoint = hostsOf('MQTT_HOST');
export const MqttEndpointPort: PerEnvironment<number> = { test: 8883, production: 8883, local: 1883 };

/**
 * Returns a host that depends only on the build, and not on the admin's choice. All builds except "production" use the
 * test servers.
 */
const hostOfBuild = (kind: 'WEBSOCKET_URL' | 'TRANSLATIONS_URL' | 'MARVO_TRANSLATIONS_URL'): string =>
  getBuildSetting(`${kind}_${ENVIRONMENT === EnvironmentType.production ? 'PRODUCTION' : 'TEST'}`) ?? '';

export const WEBSOCKET_URL = hostOfBuild('WEBSOCKET_URL');
export const TRANSLATIONS_URL = hostOfBuild('TRANSLATIONS_URL');
export const MARVO_TRANSLATIONS_URL = hostOfBuild('MARVO_TRANSLATIONS_URL');

const websiteUrl = getBuildSetting('WEBSITE_URL') ?? '';
const assetsUrl = getBuildSetting('ASSETS_URL_PRODUCTION') ?? '';

/** The address of the remote app configuration. A "test" build uses the test asset host. */
export const CONFIG_BASE_URL =
  ENVIRONMENT === EnvironmentType.test ? (getBuildSetting('ASSETS_URL_TEST') ?? '') : assetsUrl;

export const appConfigDefaults = {
  apiEndPoints: ApiEndpoint,
  mqqtEndPoints: MqttEndpoint,
  mqqtEndPorts: MqttEndpointPort,
  webviewDefaultUrl: `${websiteUrl}/`,
  vanteriBlackDeepLink: `${websiteUrl}/app/vanteriblack`,
  defaultUpdateInterval: 21_600_000,
  UpdateURL: `${assetsUrl}/config.json`,
  configBaseURL: assetsUrl,
  zr2PartsShopURL: `${getBuildSetting('SHOP_URL') ?? ''}/products`,
  webviewScreens: ['maintenance'],
  enableNatureSounds: true,
  version: '1.1.9',
};

/** Returns the current environment: the admin's stored choice, or else that of the build. */
export async function getEnv(): Promise<string> {
  return (await appAsyncStorage.getItem(ASYNC_STORAGE_ENV)) || ENVIRONMENT;
}

/** Emits when the admin has chosen another environment, which is already in use by then. */
export const environmentChanged = createEmitter();

export async function storeEnv(name: EnvironmentType): Promise<void> {
  await appAsyncStorage.setItem(ASYNC_STORAGE_ENV, name);
  environmentChanged.emit();
}

function entryOf<T>(table: PerEnvironment<T>, environment: string): T {
  return Object.hasOwn(table, environment) ? table[environment as EnvironmentType] : table.production;
}

/**
 * Whether the admin's settings for a developer machine apply. A build for the "local" environment ignores them, and
 * uses the hosts in its build settings.
 */
const followsLocalSettings = (environment: string) =>
  environment === EnvironmentType.local && ENVIRONMENT !== EnvironmentType.local;

/** Base address of the cloud's REST interface, without a trailing slash. */
export async function getApiEndpoint(): Promise<string> {
  const environment = await getEnv();
  if (followsLocalSettings(environment)) {
    const address = await appAsyncStorage.getItem(LOCAL_API_ADRESS_KEY);
    const port = await appAsyncStorage.getItem(LOCAL_API_PORT_KEY);
    if (address && port) return `http://${address}:${port}`;
  }
  return entryOf(ApiEndpoint, environment);
}

/** Returns the MQTT broker to which devices report. */
export async function getMqttEndpoint(): Promise<string> {
  const environment = await getEnv();
  const stored = followsLocalSettings(environment)
    ? await appAsyncStorage.getItem(LOCAL_API_ADRESS_KEY)
    : null;
  return stored ?? entryOf(MqttEndpoint, environment);
}

export async function getMqttEndpointPort(): Promise<number> {
  const environment = await getEnv();
  const stored = followsLocalSettings(environment)
    ? await appAsyncStorage.getItem(LOCAL_API_MQTT_PORT_KEY)
    : null;
  return stored === null ? entryOf(MqttEndpointPort, environment) : Number(stored);
}
