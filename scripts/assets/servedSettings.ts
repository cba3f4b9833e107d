/** The cloud puts its own address in place of these, wherever it runs. */
export const servedSettings: Readonly<Record<string, string>> = {
  API_URL_PRODUCTION: '{{cloud}}',
  API_URL_TEST: '{{cloud}}',
  API_URL_LOCAL: '{{cloud}}',
  MQTT_HOST_PRODUCTION: '{{host}}',
  MQTT_HOST_TEST: '{{host}}',
  MQTT_HOST_LOCAL: '{{host}}',
  ASSETS_URL_PRODUCTION: '{{cloud}}/assets',
  ASSETS_URL_TEST: '{{cloud}}/assets',
  WEBSITE_URL: '{{cloud}}/website',
  SHOP_URL: '{{cloud}}/shop',
};
