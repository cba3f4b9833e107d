/** Returns the names of all switches, sliders and buttons on the page, from top to bottom. */
export const listControls = () =>
  [...document.querySelectorAll('[role=switch], [role=slider], button')].map(
    (control) => control.getAttribute('aria-label') ?? control.textContent,
  );
