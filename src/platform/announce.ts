/** A screen reader notices a text only where it was listening before. */
const SETTLED_MS = 100;
/** By then it has been said; whoever reads through the page later would take it for news. */
const SAID_MS = 5000;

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
  const line = document.createElement('p');
  getRegion().append(line);
  setTimeout(() => {
    line.textContent = text;
  }, SETTLED_MS);
  setTimeout(() => line.remove(), SAID_MS);
}
