import { getBuildSetting } from '#/platform/buildSettings';
import { appConfigDefaults } from './environment';

const website = appConfigDefaults.webviewDefaultUrl;

export const TovraSupportLink = `${website}support`;
export const TovraFaqLink = `${website}faq`;
export const SUPPORT_EMAIL = 'support@tovra.example';

export const TovraPetDownloadLink = getBuildSetting('PET_APP_URL') ?? `${website}download`;
