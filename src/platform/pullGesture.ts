import { swallowClick } from './swallowClick';

/** How far the finger has to move before the kind of gesture is clear, in pixels. */
const SLOP = 8;

export interface PullHandlers {
  /** Called while the container is being pulled down, with the distance in pixels. */
  onPull(distance: number): void;
  onRelease(distance: number): void;
}

/**
 * Reports when a finger or the mouse pulls a scroll container down from its top. Ignores drags that go sideways or up,
 * and drags on controls that are dragged themselves, such as sliders.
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
  /** Returns whether this movement is a pull. */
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
      // React Native cancels the press on the element under the finger when it receives a scroll event.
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
    // Without this, the element under the finger would be pressed.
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
