const SAFE_SCHEMES = new Set(['http:', 'https:', 'mailto:']);

/** Opens an address outside the app; an address of another kind is refused. */
export async function openAddress(address: string): Promise<void> {
  const url = new URL(address);
  if (!SAFE_SCHEMES.has(url.protocol)) throw new Error(`This phone opens no "${url.protocol}" addresses`);
  window.open(url.href, '_blank', 'noopener,noreferrer');
}
