/**
 * Suppresses the click at the end of a touch, which would press whatever is there by then. Call this while the finger
 * is down, or has just been lifted.
 */
export function swallowClick(): void {
  const controller = new AbortController();
  const { signal } = controller;
  const options = { capture: true, signal };
  const swallow = (event: Event) => {
    event.stopPropagation();
    event.preventDefault();
    controller.abort();
  };
  window.addEventListener('click', swallow, options);
  // If the touch causes no click, the click of the next press must not be suppressed.
  for (const next of ['pointerdown', 'keydown'])
    window.addEventListener(next, () => controller.abort(), options);
}
