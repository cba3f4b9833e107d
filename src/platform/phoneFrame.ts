/** A screen whose shorter side has so many pixels belongs to no phone. */
const LARGE_SCREEN = 600;

/**
 * On a large screen the app runs in a frame of a phone's size. The frame is a page of its
 * own, so everything in it measures the phone and not the window: dimensions, positions,
 * overlays. Answers true when it was opened; the app then starts in there and not here.
 */
export function openPhoneFrame(): boolean {
  if (window.parent !== window) return false;
  // Only the outermost page can forbid swiping back and pulling to reload. A rule of the framed one would undo this.
  document.documentElement.style.overscrollBehavior = 'none';
  if (Math.min(screen.width, screen.height) < LARGE_SCREEN) return false;
  const style = document.createElement('style');
  style.textContent = STYLES;
  const frame = document.createElement('iframe');
  frame.title = document.title;
  frame.allow = 'microphone; camera; geolocation; autoplay; clipboard-write';
  frame.src = window.location.href;
  frame.addEventListener('load', () => frame.focus());
  document.head.append(style);
  document.body.replaceChildren(frame);
  // A deep link was meant for now; a reload begins at the start.
  history.replaceState(null, '', '/');
  return true;
}

const STYLES = `
:root { color-scheme: light dark; }
body { margin: 0; height: 100vh; display: grid; place-items: center; background: light-dark(#e4e5ea, #101012); }
iframe { box-sizing: border-box; border: 0; background: var(--window); width: 100%; height: 100%; }
@media (min-width: 480px) {
  iframe { width: 390px; height: min(844px, 100vh - 32px); border-radius: 28px; box-shadow: 0 0 0 8px #1b1b1f, 0 16px 48px rgb(0 0 0 / 35%); }
}
`;
