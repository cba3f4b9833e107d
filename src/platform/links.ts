/** URL schemes that other programs open: the browser, mail, and the apps of voice assistants. */
const EXTERNAL_SCHEMES = new Set(['http:', 'https:', 'mailto:', 'alexa:', 'googleassistant:']);
const APP_SCHEME = 'pmr:';

/** The app's own links restart the app at their path. Throws if the scheme is unknown. */
export async function openAddress(address: string): Promise<void> {
  const url = new URL(address);
  if (url.protocol === APP_SCHEME) {
    const appUrl = new URL(window.location.origin);
    appUrl.pathname = `${url.host}${url.pathname}`;
    appUrl.search = url.search;
    window.location.assign(appUrl);
  } else if (EXTERNAL_SCHEMES.has(url.protocol)) {
    window.open(url, '_blank', 'noopener,noreferrer');
  } else {
    throw new Error(`Cannot open "${url.protocol}" links`);
  }
}

/**
 * Opens the external address that `find` returns. The window has to open before that, during the user's press, or the
 * browser would block it as a pop-up. If there is no address, the window closes again, and this returns false.
 */
export async function openAddressWhenKnown(find: () => Promise<string | undefined>): Promise<boolean> {
  const opened = window.open('', '_blank');
  if (!opened) throw new Error('The browser blocked the new window');
  opened.opener = null;
  try {
    const address = await find();
    if (address && !EXTERNAL_SCHEMES.has(new URL(address).protocol))
      throw new Error('The link does not lead to another app');
    if (address) opened.location.replace(address);
    else opened.close();
    return Boolean(address);
  } catch (error) {
    opened.close();
    throw error;
  }
}
