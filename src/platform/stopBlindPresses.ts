import { DIALOGS } from './focusPlace';

/** Also those that can't be pressed just now. */
const CONTROLS = 'button, a[href], [tabindex]';

/** So soon after a tap, and so near, another one is its second half: nobody has seen yet what the first has done. */
const QUICK_MS = 400;
const NEAR = 40;

/** Some browsers tell of movements within a tap, of so many pixels. After a few more, phones scroll. */
const SLIP = 5;

/** So long after the last pointer, a click is a screen reader's, which presses without one. */
const LATE_MS = 1000;

/** What there was to press when a press began. */
interface Sight {
  controls: WeakSet<Element>;
  /** It covered everything else. */
  dialog: Element | null;
}

const distance = (a: Touch | PointerEvent, b: Touch | PointerEvent) =>
  Math.hypot(a.clientX - b.clientX, a.clientY - b.clientY);

/**
 * A press means what was there when it began, and the second of two quick ones what was there at the first. It hits
 * nothing that has come since, or come to light: a finger's click lands on whatever lies there by the end.
 */
export function stopBlindPresses(): () => void {
  const listening = new AbortController();
  const options = { capture: true, signal: listening.signal };
  let now: Sight | undefined;
  let before: Sight | undefined;
  /** Down or up: a finger that has scrolled isn't lifted for the browser, and has tapped nothing. */
  let last: PointerEvent | undefined;
  let isSecondTap = false;

  const look = ({ target }: Event): Sight => ({
    controls: new WeakSet(document.querySelectorAll(CONTROLS)),
    dialog: (target as Element).closest(DIALOGS),
  });
  const isBlind = ({ target, detail }: UIEvent) => {
    // A mouse counts its clicks, as quick as its user wants them. Of taps only some browsers say so.
    const sight = (last?.pointerType === 'mouse' ? detail > 1 : isSecondTap) ? before : now;
    if (!sight) return false;
    const hit = target as Element;
    const control = hit.closest(CONTROLS);
    return hit.closest(DIALOGS) !== sight.dialog || (control !== null && !sight.controls.has(control));
  };

  window.addEventListener(
    'pointerdown',
    (event) => {
      before = now;
      now = look(event);
      isSecondTap =
        last?.type === 'pointerup' &&
        event.timeStamp - last.timeStamp < QUICK_MS &&
        distance(event, last) < NEAR;
      last = event;
    },
    options,
  );
  window.addEventListener('pointerup', (event) => (last = event), options);

  // Some things follow the mouse itself, others wait for the click. The keyboard's clicks count as none.
  for (const half of ['mousedown', 'click'] as const) {
    window.addEventListener(
      half,
      (event) => {
        const isPointer = event.detail > 0 && last && event.timeStamp - last.timeStamp < LATE_MS;
        if (!isPointer || !isBlind(event)) return;
        event.stopPropagation();
        event.preventDefault();
      },
      options,
    );
  }

  /** A finger's blind touch. Nobody hears of it unless the finger slides: who drags or scrolls sees what is there. */
  let held: TouchEvent | undefined;
  const holdBack = (event: TouchEvent) => {
    if (event.type === 'touchstart')
      held = event.isTrusted && event.touches.length === 1 && isBlind(event) ? event : undefined;
    const [from] = held?.changedTouches ?? [];
    const [to] = event.changedTouches;
    if (!held || !from || !to) return;
    // Most browsers tell of no movement within a tap, and let it end a few pixels further off.
    if (event.type === 'touchmove' && distance(from, to) > SLIP) held.target?.dispatchEvent(held);
    else event.stopPropagation();
  };
  for (const part of ['touchstart', 'touchmove', 'touchend', 'touchcancel'] as const)
    window.addEventListener(part, holdBack, { ...options, passive: true });
  return () => listening.abort();
}
