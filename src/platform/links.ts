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
