/**
 * Puts a text that a device reported, such as its product id, into a request path. "@", "." and
 * "/" stay as the cloud expects them; a text that would lead to another address is refused.
 */
export function encodeForPath(reported: string): string {
  const segments = reported.split('/');
  if (segments.some((segment) => segment === '..' || segment === '.')) {
    throw new Error('This text would lead the request elsewhere');
  }
  return segments.map((segment) => encodeURIComponent(segment).replaceAll('%40', '@')).join('/');
}
