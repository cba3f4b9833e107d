/**
 * A touch ends in a click on whatever lies there by then. Call this while the finger is down, or has
 * just been lifted, and the click hits nothing.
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
  // Should no click come, the next one belongs to something else.
  for (const next of ['pointerdown', 'keydown'])
    window.addEventListener(next, () => controller.abort(), options);
}
