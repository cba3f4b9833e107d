import { getBuildSetting } from '#/platform/buildSettings';
import { appConfigDefaults } from './environment';

const website = appConfigDefaults.webviewDefaultUrl;

/** Where users find help, on the maker's web site. */
export const TovraSupportLink = `${website}support`;
export const TovraFaqLink = `${website}faq`;
export const SUPPORT_EMAIL = 'support@tovra.example';

/** Where the app of the pet devices is found. */
export const TovraPetDownloadLink = getBuildSetting('PET_APP_URL') ?? `${website}download`;
