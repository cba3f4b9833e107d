import { swallowClick } from './swallowClick';

/** So far the finger goes before it is clear what it means. */
const SLOP = 8;

export interface PullHandlers {
  /** How far the top has been pulled down, in pixels. */
  onPull(distance: number): void;
  onRelease(distance: number): void;
}

/**
 * Follows a finger or the mouse that pulls a scroller's top down. Pulling sideways, up or on
 * something that wants drags of its own is left alone.
 */
export function followPull(scroller: HTMLElement, { onPull, onRelease }: PullHandlers): () => void {
  const listening = new AbortController();
  const { signal } = listening;
  let start: { x: number; y: number } | null = null;
  let distance = 0;

  const begin = (x: number, y: number, target: EventTarget | null) => {
    const hasOwnDrags = (target as Element).closest('input, textarea, [role="slider"]');
    start = scroller.scrollTop <= 0 && !hasOwnDrags ? { x, y } : null;
    distance = 0;
  };
  /** Answers whether this movement is a pull. */
  const move = (x: number, y: number): boolean => {
    if (!start) return false;
    if (distance === 0) {
      const [across, down] = [Math.abs(x - start.x), y - start.y];
      if (Math.max(across, Math.abs(down)) < SLOP) return false;
      if (down < across) {
        start = null;
        return false;
      }
      scroller.style.userSelect = 'none';
      // What the finger has pressed lets go, as it does when a list scrolls.
      scroller.dispatchEvent(new Event('scroll'));
    }
    distance = Math.max(1, y - start.y);
    onPull(distance);
    return true;
  };
  const end = () => {
    start = null;
    if (distance === 0) return;
    scroller.style.userSelect = '';
    // The finger was on something that would now take it for a press.
    swallowClick();
    onRelease(distance);
    distance = 0;
  };

  scroller.style.overscrollBehaviorY = 'contain';
  scroller.addEventListener(
    'touchstart',
    ({ touches, target }) => {
      const [touch] = touches;
      if (touch && touches.length === 1) begin(touch.clientX, touch.clientY, target);
    },
    { signal, passive: true },
  );
  scroller.addEventListener(
    'touchmove',
    (event) => {
      const [touch] = event.touches;
      if (touch && move(touch.clientX, touch.clientY) && event.cancelable) event.preventDefault();
    },
    { signal, passive: false },
  );
  scroller.addEventListener('touchend', end, { signal });
  scroller.addEventListener('touchcancel', end, { signal });

  scroller.addEventListener(
    'mousedown',
    ({ button, clientX, clientY, target }) => {
      if (button === 0) begin(clientX, clientY, target);
    },
    { signal },
  );
  window.addEventListener(
    'mousemove',
    ({ buttons, clientX, clientY }) => {
      if (buttons & 1) move(clientX, clientY);
    },
    { signal },
  );
  window.addEventListener('mouseup', end, { signal });
  return () => listening.abort();
}
