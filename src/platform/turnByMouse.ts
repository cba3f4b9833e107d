import { swallowClick } from './swallowClick';

/** How far the mouse may move during a click, in pixels. */
const SLOP = 5;
/** The notch size is measured again after a pause of this many milliseconds, as the input device may have changed. */
const PAUSE = 200;

/**
 * Lets the user drag a column of items with the mouse, and move it by one item with each notch of the wheel. By
 * default, a notch would skip some items.
 */
export function turnByMouse(column: HTMLElement, itemHeight: number): () => void {
  const listening = new AbortController();
  const options = { signal: listening.signal };
  const { scrollSnapType } = column.style;

  let turnedAt = -Infinity;
  let notchSize = 0;
  const turn = (event: WheelEvent) => {
    const size = Math.abs(event.deltaY);
    notchSize = event.timeStamp - turnedAt > PAUSE ? size : Math.min(size, notchSize);
    turnedAt = event.timeStamp;
    // Leaves touchpads and zooming (Ctrl) to the browser. The steps of a touchpad are too small to skip an item.
    if (notchSize < itemHeight || event.ctrlKey) return;
    event.preventDefault();
    // Several quick notches may arrive as one event.
    column.scrollTop += Math.round(event.deltaY / notchSize) * itemHeight;
  };

  /** The vertical position at which the mouse holds the column. */
  let heldAt: number | undefined;
  const hold = ({ pointerType, button, clientY }: PointerEvent) => {
    if (pointerType === 'mouse' && button === 0) heldAt = clientY;
  };
  const drag = ({ type, pointerId, clientY }: PointerEvent) => {
    if (heldAt === undefined) return;
    if (!column.hasPointerCapture(pointerId)) {
      if (type === 'pointermove' && Math.abs(heldAt - clientY) < SLOP) return;
      column.setPointerCapture(pointerId);
      column.style.scrollSnapType = 'none';
    }
    column.scrollTop += heldAt - clientY;
    heldAt = clientY;
  };
  const release = ({ pointerId }: PointerEvent) => {
    heldAt = undefined;
    if (!column.hasPointerCapture(pointerId)) return;
    swallowClick(); // without this, Safari presses the item that was held
    column.scroll({ top: Math.round(column.scrollTop / itemHeight) * itemHeight, behavior: 'smooth' });
    column.style.scrollSnapType = scrollSnapType;
  };

  column.addEventListener('wheel', turn, { ...options, passive: false });
  column.addEventListener('pointerdown', hold, options);
  column.addEventListener('pointermove', drag, options);
  column.addEventListener('pointerleave', drag, options);
  column.addEventListener('pointerup', release, options);
  return () => listening.abort();
}
