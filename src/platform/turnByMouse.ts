import { swallowClick } from './swallowClick';

/** So far a mouse may slip in a click. */
const SLOP = 5;
/** After so many milliseconds without a turn the next one may come from something else. */
const PAUSE = 200;

/** Lets a mouse drag a column of items, and each notch of its wheel turn it by one: a browser would skip some. */
export function turnByMouse(column: HTMLElement, itemHeight: number): () => void {
  const listening = new AbortController();
  const options = { signal: listening.signal };
  const { scrollSnapType } = column.style;

  let turnedAt = -Infinity;
  let smallest = 0;
  const turn = (event: WheelEvent) => {
    const size = Math.abs(event.deltaY);
    smallest = event.timeStamp - turnedAt > PAUSE ? size : Math.min(size, smallest);
    turnedAt = event.timeStamp;
    // A touch pad begins with small steps, which skip nothing; with the key the page is enlarged.
    if (smallest < itemHeight || event.ctrlKey) return;
    event.preventDefault();
    // Quick notches may come as one.
    column.scrollTop += Math.round(event.deltaY / smallest) * itemHeight;
  };

  /** The height at which a mouse holds the column. */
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
    swallowClick(); // else Safari presses the item that was held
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
