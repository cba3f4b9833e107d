import { DIALOGS, HEADLINES, isInReach, rememberPlace } from './focusPlace';

const LOOK_AGAIN_MS = 50;
/** So many looks later even a slow screen has drawn its headline. */
const PATIENCE = 60;
/** So many looks after a press what was pressed has gone, if it goes at all. */
const STEPS_BACK = 6;

const isInDialog = (element: Element | null) => Boolean(element?.closest(DIALOGS));

const findHeadline = () => [...document.querySelectorAll(HEADLINES)].find(isInReach);

function focus(element: HTMLElement): void {
  // A headline is no stop for the keyboard, and takes the focus all the same.
  if (element.tabIndex < 0) element.tabIndex = -1;
  element.focus({ preventScroll: true }); // the screen may still be sliding in
}

/** Runs while the focus is on its way. */
let search: ReturnType<typeof setTimeout> | undefined;

/** Moves the focus as soon as there is something to take it, unless the user is quicker. */
function focusSoon(find: () => HTMLElement | undefined): void {
  clearTimeout(search);
  const before = document.activeElement;
  let given: HTMLElement | undefined;
  let looks = 0;
  let heldFor = 0;
  const look = () => {
    search = undefined;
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

/** So many screens ago nobody remembers what was pressed. */
const REMEMBERED = 20;

/**
 * Takes the keyboard and the screen reader along when one screen follows another: to the headline of
 * a new one, back to what was pressed on one that has been left before. Where that has gone, on an open
 * screen too, the focus stays beside its place.
 */
export function followScreens() {
  let screen = '';
  const pressed = new Map<string, ReturnType<typeof rememberPlace>>();
  const passedOver = new Set<HTMLElement>();
  const listening = new AbortController();

  const findPlace = () => pressed.get(screen)?.() ?? findHeadline();

  /** What has the focus, or had it until it went. */
  let held: HTMLElement | undefined;
  const watching = new MutationObserver(() => {
    const now = document.activeElement;
    // First what costs nothing: this runs with every change of the page.
    if (!held || search || (now === held && !held.matches(':disabled'))) return;
    if (isInReach(held) || isInReach(now)) return;
    held = undefined;
    focusSoon(findPlace);
  });
  watching.observe(document.body, { childList: true, subtree: true, attributeFilter: ['disabled'] });
  document.addEventListener(
    'focusout',
    ({ target }) =>
      queueMicrotask(() => {
        // Left by the user, and not taken away.
        if (target === held && isInReach(held) && held !== document.activeElement) held = undefined;
      }),
    { signal: listening.signal },
  );

  document.addEventListener(
    'focusin',
    ({ target }) => {
      if (!(target instanceof HTMLElement)) return;
      held = target;
      if (isInDialog(target)) return;
      const leaving = target.closest<HTMLElement>('[aria-hidden=true]');
      // A headline that has the focus while the next screen is drawn belongs to the one before.
      if (!leaving && !target.matches(HEADLINES)) {
        pressed.delete(screen);
        pressed.set(screen, rememberPlace(target));
      }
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
      for (const name of [...pressed.keys()].slice(0, -REMEMBERED)) pressed.delete(name);
      const { activeElement } = document;
      const isAtWork = isInReach(activeElement) && activeElement.matches('[role=tab], input, textarea');
      if (!isAtWork) focusSoon(findPlace);
    },
    stop() {
      clearTimeout(search);
      watching.disconnect();
      listening.abort();
    },
  };
}
