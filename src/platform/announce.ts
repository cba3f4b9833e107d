/** A screen reader notices a text only where it was listening before. */
const SETTLED_MS = 100;

let region: HTMLElement | undefined;

function getRegion(): HTMLElement {
  if (region?.isConnected) return region;
  region = document.createElement('div');
  region.ariaLive = 'polite';
  region.style.cssText = 'position: fixed; width: 1px; height: 1px; overflow: hidden; clip-path: inset(50%)';
  document.body.append(region);
  return region;
}

/** Lets a screen reader say what everybody else sees: that something has ended well, for instance. */
export function announce(text: string): void {
  const place = getRegion();
  place.textContent = '';
  setTimeout(() => {
    place.textContent = text;
  }, SETTLED_MS);
}
