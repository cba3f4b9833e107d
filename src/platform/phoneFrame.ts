/** If the shorter side of the screen has at least this many pixels, the device isn't a phone. */
const LARGE_SCREEN = 600;

/**
 * On a large screen, opens the app in an iframe of a phone's size. Dimensions, positions and overlays are then relative
 * to the phone, and not to the window. Returns true if the iframe was opened: the app starts inside it, and must not
 * start here as well.
 */
export function openPhoneFrame(): boolean {
  if (window.parent !== window) return false;
  // Disables swiping back and pulling to reload. This only works on the outermost page. The iframe must not have the
  // same rule, which would cancel this one.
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
  // The deep link is only meant for this start. A reload starts at the home screen.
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
