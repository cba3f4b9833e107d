const KEY = 'window-colour';

/**
 * Sets the window's background colour, which is visible where the app draws nothing. `index.html` restores it at the
 * next start.
 */
export function setWindowColor(color: string): void {
  document.documentElement.style.setProperty('--window', color);
  try {
    localStorage.setItem(KEY, color);
  } catch {
    // If the browser can't store anything, the next start uses the colours of the default skins.
  }
}
