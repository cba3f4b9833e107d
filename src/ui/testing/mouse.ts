/** How far the mouse moves, in pixels. Negative numbers mean left and up. */
interface Distance {
  x?: number;
  y?: number;
}

/**
 * Drags a control that follows the mouse, such as a slider. To press a control, use `userEvent.click`.
 *
 * Presses the mouse on the centre of an element, moves it and releases it. No click follows, unlike in a browser. If a test
 * needs that click, or drags something to another element, use `userEvent.dragAndDrop`.
 */
export async function dragMouse(element: Element, distance: Distance): Promise<void> {
  const release = await startMouseDrag(element, distance);
  release();
}

/** Drags an element like `dragMouse`, but resolves with a function that releases the mouse. */
export async function startMouseDrag(element: Element, { x = 0, y = 0 }: Distance): Promise<() => void> {
  const { left, top, width, height } = element.getBoundingClientRect();
  const [startX, startY] = [left + width / 2, top + height / 2];
  const fire = (type: 'mousedown' | 'mousemove' | 'mouseup', share: number) => {
    const event = new MouseEvent(type, {
      bubbles: true,
      cancelable: true,
      clientX: startX + x * share,
      clientY: startY + y * share,
      buttons: type === 'mouseup' ? 0 : 1,
    });
    (document.elementFromPoint(startX, startY) ?? element).dispatchEvent(event);
  };
  fire('mousedown', 0);
  // A hand moves the mouse in several steps.
  for (const share of [0.25, 0.5, 0.75, 1]) {
    fire('mousemove', share);
    await new Promise(requestAnimationFrame);
  }
  return () => fire('mouseup', 1);
}
