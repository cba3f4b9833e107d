import { appConfigDefaults, CONFIG_BASE_URL } from '../environment';
import { themes } from '../themes/themes';
import type { AppConfig } from './AppConfig';
import { customColors } from './customColors';
import { customTemperatures } from './customTemperatures';
import { devicesMapping } from './devicesMapping';
import { factorResetHelpCenter } from './factorResetHelpCenter';
import { natureSounds } from './natureSounds';
import { spotlightProducts } from './spotlightProducts';

/** The configuration that the app uses until it has received one from the asset host. */
export const builtInAppConfig: AppConfig = {
  configBaseURL: CONFIG_BASE_URL,
  UpdateURL: appConfigDefaults.UpdateURL,
  webViewUrl: appConfigDefaults.webviewDefaultUrl,
  vanteriBlackDeepLink: appConfigDefaults.vanteriBlackDeepLink,
  themes,
  version: appConfigDefaults.version,
  defaultUpdateInterval: appConfigDefaults.defaultUpdateInterval,
  devicesMapping,
  apiEndPoints: appConfigDefaults.apiEndPoints,
  mqqtEndPoints: appConfigDefaults.mqqtEndPoints,
  mqqtEndPorts: appConfigDefaults.mqqtEndPorts,
  customColors,
  customTemperatures,
  spotlightProducts,
  zr2PartsShopURL: appConfigDefaults.zr2PartsShopURL,
  webviewScreens: appConfigDefaults.webviewScreens,
  enableNatureSounds: appConfigDefaults.enableNatureSounds,
  natureSounds,
  factorResetHelpCenter,
};
