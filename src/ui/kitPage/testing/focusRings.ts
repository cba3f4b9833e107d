import { expect } from 'vitest';

// Most components draw the focus ring as an outline. Rows have an element of its own for it, with `data-focus-ring`.
const RING_OF_ROW = '[data-focus-ring]';

export function removeFocusRings(): void {
  for (const ring of document.querySelectorAll(RING_OF_ROW)) ring.remove();
}

/** Expects that a control with the focus has a ring, and that no other part of its row covers the ring. */
export async function expectVisibleFocusRing(control: Element): Promise<void> {
  const ring = findFocusRing(control);
  const isVisible = () => ring && (!ring.matches(RING_OF_ROW) || isUncovered(ring));
  await expect.poll(isVisible, { message: control.outerHTML.slice(0, 200) }).toBe(true);
}

/** Returns the element whose outline is the ring: the control itself or one close to it, depending on the component. */
function findFocusRing(control: Element): Element | undefined {
  const parent = control.parentElement;
  const candidates = [control, parent, ...control.children, ...(parent?.children ?? [])];
  return (
    candidates.find((element) => element && getComputedStyle(element).outlineStyle === 'solid') ?? undefined
  );
}

/** Returns whether the middle of each side of a ring can be seen. */
function isUncovered(ring: Element): boolean {
  const { left, right, top, bottom } = ring.getBoundingClientRect();
  const [centerX, centerY] = [(left + right) / 2, (top + bottom) / 2];
  // Rings let touches through, so `elementFromPoint` would skip them. This style makes all elements touchable. Its two ids
  // give it priority over all others.
  const style = document.head.appendChild(document.createElement('style'));
  style.textContent = ':not(#id#id) { pointer-events: auto !important }';
  try {
    return (
      document.elementFromPoint(centerX, top + 1) === ring &&
      document.elementFromPoint(centerX, bottom - 1) === ring &&
      document.elementFromPoint(left + 1, centerY) === ring &&
      document.elementFromPoint(right - 1, centerY) === ring
    );
  } finally {
    style.remove();
  }
}
