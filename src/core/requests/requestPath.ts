/**
 * Encodes a text from a device, such as its product id, for a request path. "@", "." and "/" stay, as the cloud expects
 * them. Throws if the text would lead to another address.
 */
export function encodeForPath(reported: string): string {
  return reported
    .split('/')
    .map((segment) => encodeAsSegment(segment).replaceAll('%40', '@'))
    .join('/');
}

/** Encodes any text as a single segment of a request path. Throws if it would lead to another address. */
export function encodeAsSegment(text: string): string {
  if (text === '.' || text === '..') throw new Error(`"${text}" is not allowed in a request path`);
  return encodeURIComponent(text);
}
