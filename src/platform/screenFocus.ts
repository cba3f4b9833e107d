import { DIALOGS, HEADLINES, isFocusable, rememberPlace } from './focusPlace';

const CHECK_INTERVAL_MS = 50;
/** After this many checks, even a slow screen has rendered its headline. */
const MAX_CHECKS = 60;
/** After this many checks, the elements of the old screen have disappeared. */
const SETTLING_CHECKS = 6;

const isInDialog = (element: Element | null) => Boolean(element?.closest(DIALOGS));

const findHeadline = () => [...document.querySelectorAll(HEADLINES)].find(isFocusable);

function focus(element: HTMLElement): void {
  // Lets a headline receive the focus without adding it to the tab order.
  if (element.tabIndex < 0) element.tabIndex = -1;
  element.focus({ preventScroll: true }); // the screen may still be sliding in
}

/** Set while `focusSoon` is still looking for an element. */
let pendingCheck: ReturnType<typeof setTimeout> | undefined;

/** Focuses the element that `find` returns, as soon as there is one, unless the user moves the focus first. */
function focusSoon(find: () => HTMLElement | undefined): void {
  clearTimeout(pendingCheck);
  const before = document.activeElement;
  let focused: HTMLElement | undefined;
  let checks = 0;
  let checksWithFocus = 0;
  const check = () => {
    pendingCheck = undefined;
    const now = document.activeElement;
    // A dialog or sheet keeps the focus until it has closed.
    if (isInDialog(now)) return scheduleCheck();
    checks++;
    const hasFocus = isFocusable(now);
    if (hasFocus && now === focused) {
      // The element may belong to the old screen, and disappear with it.
      if (++checksWithFocus < SETTLING_CHECKS) scheduleCheck();
      return;
    }
    if (hasFocus && now !== before) return;
    if (!hasFocus || checks > SETTLING_CHECKS) {
      focused = find();
      checksWithFocus = 0;
      if (focused) focus(focused);
    }
    if (checks < MAX_CHECKS) scheduleCheck();
  };
  const scheduleCheck = () => {
    pendingCheck = setTimeout(check, CHECK_INTERVAL_MS);
  };
  scheduleCheck();
}

/** Call this when a screen has changed so much that it counts as a new one, such as at the next step of a setup. */
export const focusHeadline = (): void => focusSoon(findHeadline);

/** The number of screens whose last pressed element is remembered. */
const MAX_REMEMBERED_SCREENS = 20;

/**
 * Moves the focus for keyboard and screen reader users when screens change. A new screen starts at its headline. On a
 * screen that was open before, the focus returns to the element that was pressed. If that element is gone, or
 * disappears while the screen is open, its neighbour gets the focus.
 */
export function followScreens() {
  let screen = '';
  const pressed = new Map<string, ReturnType<typeof rememberPlace>>();
  const inertScreens = new Set<HTMLElement>();
  const listening = new AbortController();

  const findPlace = () => pressed.get(screen)?.() ?? findHeadline();

  /** The element that has the focus, or had it until it disappeared. */
  let lastFocused: HTMLElement | undefined;
  const watching = new MutationObserver(() => {
    const now = document.activeElement;
    // The cheap checks come first, since this runs on every change of the page.
    if (!lastFocused || pendingCheck || (now === lastFocused && !lastFocused.matches(':disabled'))) return;
    if (isFocusable(lastFocused) || isFocusable(now)) return;
    lastFocused = undefined;
    focusSoon(findPlace);
  });
  watching.observe(document.body, { childList: true, subtree: true, attributeFilter: ['disabled'] });
  document.addEventListener(
    'focusout',
    ({ target }) =>
      queueMicrotask(() => {
        // The element is still there, so the user has moved the focus away.
        if (target === lastFocused && isFocusable(lastFocused) && lastFocused !== document.activeElement)
          lastFocused = undefined;
      }),
    { signal: listening.signal },
  );

  document.addEventListener(
    'focusin',
    ({ target }) => {
      if (!(target instanceof HTMLElement)) return;
      lastFocused = target;
      if (isInDialog(target)) return;
      const hiddenScreen = target.closest<HTMLElement>('[aria-hidden=true]');
      // Headlines aren't remembered: while a screen is being rendered, the old screen's headline may get the focus.
      if (!hiddenScreen && !target.matches(HEADLINES)) {
        pressed.delete(screen);
        pressed.set(screen, rememberPlace(target));
      }
      if (!hiddenScreen || !target.matches(':focus-visible')) return;
      // The keyboard focus has reached a screen that is still sliding away. From now on, it skips that screen.
      hiddenScreen.inert = true;
      inertScreens.add(hiddenScreen);
      const place = findPlace();
      if (place) focus(place);
    },
    { signal: listening.signal },
  );

  return {
    /** Call this when a screen is shown. `next` is the key of the screen. */
    show(next: string) {
      if (next === screen) return;
      screen = next;
      for (const left of inertScreens) left.inert = false;
      inertScreens.clear();
      for (const name of [...pressed.keys()].slice(0, -MAX_REMEMBERED_SCREENS)) pressed.delete(name);
      const { activeElement } = document;
      const keepsFocus = isFocusable(activeElement) && activeElement.matches('[role=tab], input, textarea');
      if (!keepsFocus) focusSoon(findPlace);
    },
    stop() {
      clearTimeout(pendingCheck);
      watching.disconnect();
      listening.abort();
    },
  };
}
