/**
 * Puts a text that a device reported, such as its product id, into a request path. "@", "." and
 * "/" stay as the cloud expects them; a text that would lead to another address is refused.
 */
export function encodeForPath(reported: string): string {
  return reported
    .split('/')
    .map((segment) => encodeAsSegment(segment).replaceAll('%40', '@'))
    .join('/');
}

/** Puts a text of any origin into a request path as one piece; one that would lead elsewhere is refused. */
export function encodeAsSegment(text: string): string {
  if (text === '.' || text === '..') throw new Error('This text would lead the request elsewhere');
  return encodeURIComponent(text);
}
