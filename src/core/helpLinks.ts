import { appConfigDefaults } from './environment';

const website = appConfigDefaults.webviewDefaultUrl;

/** Where users find help, on the maker's web site. */
export const TovraSupportLink = `${website}support`;
export const TovraFaqLink = `${website}faq`;
export const SUPPORT_EMAIL = 'support@tovra.example';
