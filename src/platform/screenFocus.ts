const LOOK_AGAIN_MS = 50;
/** So many looks later even a slow screen has drawn its headline. */
const PATIENCE = 60;
/** So many looks after a press what was pressed has gone, if it goes at all. */
const STEPS_BACK = 6;

const isInReach = (element: Element | null | undefined): element is HTMLElement =>
  element instanceof HTMLElement &&
  element !== document.body &&
  element.isConnected &&
  element.checkVisibility({ visibilityProperty: true }) &&
  !element.closest('[aria-hidden=true], [inert]');

const isInDialog = (element: Element | null) => Boolean(element?.closest('dialog, [aria-modal=true]'));

const findHeadline = () => [...document.querySelectorAll('h1, [role=heading]')].find(isInReach);

function focus(element: HTMLElement): void {
  // A headline is no stop for the keyboard, and takes the focus all the same.
  if (element.tabIndex < 0) element.tabIndex = -1;
  element.focus({ preventScroll: true }); // the screen may still be sliding in
}

let search: ReturnType<typeof setTimeout> | undefined;

/** Moves the focus as soon as there is something to take it, unless the user is quicker. */
function focusSoon(find: () => HTMLElement | undefined): void {
  clearTimeout(search);
  const before = document.activeElement;
  let given: HTMLElement | undefined;
  let looks = 0;
  let heldFor = 0;
  const look = () => {
    const now = document.activeElement;
    // A dialog or a sheet keeps the focus until it has gone.
    if (isInDialog(now)) return lookSoon();
    looks++;
    const isHeld = isInReach(now);
    if (isHeld && now === given) {
      // The screen that is being left may have had it, and take it along.
      if (++heldFor < STEPS_BACK) lookSoon();
      return;
    }
    if (isHeld && now !== before) return;
    if (!isHeld || looks > STEPS_BACK) {
      given = find();
      heldFor = 0;
      if (given) focus(given);
    }
    if (looks < PATIENCE) lookSoon();
  };
  const lookSoon = () => {
    search = setTimeout(look, LOOK_AGAIN_MS);
  };
  lookSoon();
}

/** What happens on a screen may have made something new of it: a step that follows another one. */
export const focusHeadline = (): void => focusSoon(findHeadline);

/**
 * Takes the keyboard and the screen reader along when one screen follows another: to the headline of
 * a new one, back to what was pressed on one that has been left before.
 */
export function followScreens() {
  let screen = '';
  const pressed = new Map<string, HTMLElement>();
  const passedOver = new Set<HTMLElement>();
  const listening = new AbortController();

  const findPlace = () => {
    const last = pressed.get(screen);
    // In a field the phone would show its keyboard.
    return isInReach(last) && !last.matches('input, textarea') ? last : findHeadline();
  };

  document.addEventListener(
    'focusin',
    ({ target }) => {
      if (!(target instanceof HTMLElement) || isInDialog(target)) return;
      const leaving = target.closest<HTMLElement>('[aria-hidden=true]');
      if (!leaving) pressed.set(screen, target);
      if (!leaving || !target.matches(':focus-visible')) return;
      // The keyboard has found a screen that is still sliding away, and passes it over from now on.
      leaving.inert = true;
      passedOver.add(leaving);
      const place = findPlace();
      if (place) focus(place);
    },
    { signal: listening.signal },
  );

  return {
    /** `next` names a screen for as long as it is open. */
    show(next: string) {
      if (next === screen) return;
      screen = next;
      for (const left of passedOver) left.inert = false;
      passedOver.clear();
      for (const [name, { isConnected }] of pressed) if (!isConnected) pressed.delete(name);
      const { activeElement } = document;
      const isAtWork = isInReach(activeElement) && activeElement.matches('[role=tab], input, textarea');
      if (!isAtWork) focusSoon(findPlace);
    },
    stop() {
      clearTimeout(search);
      listening.abort();
    },
  };
}
