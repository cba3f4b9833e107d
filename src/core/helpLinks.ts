import { getBuildSetting } from '#/platform/buildSettings';
import { appConfigDefaults } from './environment';

const website = appConfigDefaults.webviewDefaultUrl;

/** Help pages on the maker's website. */
export const TovraSupportLink = `${website}support`;
export const TovraFaqLink = `${website}faq`;
export const SUPPORT_EMAIL = 'support@tovra.example';

/** The page from which users get the app for pet devices. */
export const TovraPetDownloadLink = getBuildSetting('PET_APP_URL') ?? `${website}download`;
