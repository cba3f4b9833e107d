const CONTROLS = 'button, a, input, [role=button], [role=switch], [role=slider], [role=checkbox]';
/** So much of a control may lie outside, its shadow for instance. */
const EDGE = 8;

/** Whether it lies within the screen, or where something can be scrolled to it. */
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

/** The controls that no finger gets to: the screen ends before them and does not scroll. */
export const findOutOfReach = (): (string | null)[] =>
  [...document.querySelectorAll<HTMLElement>(CONTROLS)]
    .filter((control) => control.checkVisibility() && !control.closest('[aria-hidden=true], [inert]'))
    .filter((control) => !isReachable(control))
    .map((control) => control.ariaLabel ?? control.textContent);
