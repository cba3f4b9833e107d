/** Addresses that other programs take: browser, mail, and the voice assistants' apps. */
const OUTSIDE = new Set(['http:', 'https:', 'mailto:', 'alexa:', 'googleassistant:']);
/** The app's own deep links. */
const OWN = 'pmr:';

/** Opens an address; one of an unknown kind is refused. A link of the app's own starts it at that place. */
export async function openAddress(address: string): Promise<void> {
  const url = new URL(address);
  if (url.protocol === OWN) {
    const place = new URL(window.location.origin);
    place.pathname = `${url.host}${url.pathname}`;
    place.search = url.search;
    window.location.assign(place);
  } else if (OUTSIDE.has(url.protocol)) {
    window.open(url, '_blank', 'noopener,noreferrer');
  } else {
    throw new Error(`This phone opens no "${url.protocol}" addresses`);
  }
}

/**
 * Opens an address that is still to come, outside this app. Its window opens at once, while the user's
 * press counts: later the browser takes it for a pop-up. It closes again when no address has come.
 */
export async function openAddressWhenKnown(find: () => Promise<string | undefined>): Promise<boolean> {
  const opened = window.open('', '_blank');
  if (!opened) throw new Error('The browser lets this app open no window');
  opened.opener = null;
  try {
    const address = await find();
    if (address && !OUTSIDE.has(new URL(address).protocol)) throw new Error('No address of another app');
    if (address) opened.location.replace(address);
    else opened.close();
    return Boolean(address);
  } catch (error) {
    opened.close();
    throw error;
  }
}
