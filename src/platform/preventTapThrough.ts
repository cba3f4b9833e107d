import { DIALOGS } from './focusPlace';

/** Matches all controls, including disabled ones. */
const CONTROLS = 'button, a[href], [tabindex]';

/**
 * A tap within this time and distance of another one is the second half of a double tap. The user can't have seen yet
 * what the first half has done.
 */
const DOUBLE_TAP_MS = 400;
const DOUBLE_TAP_DISTANCE = 40;

/** Some browsers report movements of up to this many pixels during a tap. Phones start to scroll a few pixels later. */
const TAP_SLOP = 5;

/** If there was no pointer event within this time before a click, the click is from a screen reader. */
const POINTER_CLICK_MS = 1000;

/** The elements that could be pressed when a press began. */
interface Snapshot {
  controls: WeakSet<Element>;
  /** The open dialog, if any, which covers everything else. */
  dialog: Element | null;
}

const distance = (a: Touch | PointerEvent, b: Touch | PointerEvent) =>
  Math.hypot(a.clientX - b.clientX, a.clientY - b.clientY);

/**
 * Ignores presses on elements that have appeared too late for the user to see them. Browsers send a click to whatever
 * is under the finger when it is lifted. Here, a press only counts for elements that were there when it began. The
 * second half of a double press only counts for elements that were there when the first half began.
 */
export function preventTapThrough(): () => void {
  const listening = new AbortController();
  const options = { capture: true, signal: listening.signal };
  let current: Snapshot | undefined;
  let previous: Snapshot | undefined;
  /**
   * The last `pointerdown` or `pointerup`. A finger that has scrolled gets no `pointerup`, so it doesn't count as a
   * tap.
   */
  let lastPointerEvent: PointerEvent | undefined;
  let isSecondTap = false;

  const takeSnapshot = ({ target }: Event): Snapshot => ({
    controls: new WeakSet(document.querySelectorAll(CONTROLS)),
    dialog: (target as Element).closest(DIALOGS),
  });
  const hitsNewElement = ({ target, detail }: UIEvent) => {
    // For a mouse, `detail` counts the clicks, at the double-click speed that the user has set. For taps, only some
    // browsers do so.
    const snapshot = (lastPointerEvent?.pointerType === 'mouse' ? detail > 1 : isSecondTap)
      ? previous
      : current;
    if (!snapshot) return false;
    const hit = target as Element;
    const control = hit.closest(CONTROLS);
    return hit.closest(DIALOGS) !== snapshot.dialog || (control !== null && !snapshot.controls.has(control));
  };

  window.addEventListener(
    'pointerdown',
    (event) => {
      previous = current;
      current = takeSnapshot(event);
      isSecondTap =
        lastPointerEvent?.type === 'pointerup' &&
        event.timeStamp - lastPointerEvent.timeStamp < DOUBLE_TAP_MS &&
        distance(event, lastPointerEvent) < DOUBLE_TAP_DISTANCE;
      lastPointerEvent = event;
    },
    options,
  );
  window.addEventListener('pointerup', (event) => (lastPointerEvent = event), options);

  // Some elements react to `mousedown`, others to `click`.
  for (const type of ['mousedown', 'click'] as const) {
    window.addEventListener(
      type,
      (event) => {
        // Clicks by keyboard have a `detail` of 0.
        const isPointer =
          event.detail > 0 &&
          lastPointerEvent &&
          event.timeStamp - lastPointerEvent.timeStamp < POINTER_CLICK_MS;
        if (!isPointer || !hitsNewElement(event)) return;
        event.stopPropagation();
        event.preventDefault();
      },
      options,
    );
  }

  /**
   * A touch on an element that has only just appeared. The element receives the touch once the finger slides, because a
   * user who drags or scrolls can see the element by then.
   */
  let heldTouch: TouchEvent | undefined;
  const withholdTouch = (event: TouchEvent) => {
    if (event.type === 'touchstart')
      heldTouch = event.isTrusted && event.touches.length === 1 && hitsNewElement(event) ? event : undefined;
    const [from] = heldTouch?.changedTouches ?? [];
    const [to] = event.changedTouches;
    if (!heldTouch || !from || !to) return;
    // Only a `touchmove` counts as sliding, because the `touchend` of a tap can also be a few pixels away.
    if (event.type === 'touchmove' && distance(from, to) > TAP_SLOP)
      heldTouch.target?.dispatchEvent(heldTouch);
    else event.stopPropagation();
  };
  for (const part of ['touchstart', 'touchmove', 'touchend', 'touchcancel'] as const)
    window.addEventListener(part, withholdTouch, { ...options, passive: true });
  return () => listening.abort();
}
