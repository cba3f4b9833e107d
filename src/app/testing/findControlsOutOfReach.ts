const CONTROLS = 'button, a, input, [role=button], [role=switch], [role=slider], [role=checkbox]';
/** How many pixels of a control may be outside the screen. Shadows often are. */
const EDGE = 8;

/** Whether a control is inside the screen, or can be scrolled into view. */
function isReachable(control: HTMLElement): boolean {
  let { top, bottom } = control.getBoundingClientRect();
  for (let box = control.parentElement; box; box = box.parentElement) {
    const { overflowY } = getComputedStyle(box);
    if (overflowY === 'visible') continue;
    const area = box.getBoundingClientRect();
    if (overflowY === 'auto') ({ top, bottom } = area);
    else if (top < area.top - EDGE || bottom > area.bottom + EDGE) return false;
  }
  return true;
}

/** Returns the labels of controls that nobody can reach, because they are outside the screen and it doesn't scroll. */
export const findControlsOutOfReach = (): (string | null)[] =>
  [...document.querySelectorAll<HTMLElement>(CONTROLS)]
    .filter((control) => control.checkVisibility() && !control.closest('[aria-hidden=true], [inert]'))
    .filter((control) => !isReachable(control))
    .map((control) => control.ariaLabel ?? control.textContent);
