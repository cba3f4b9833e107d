/**
 * Returns all switches, sliders and buttons on the page, from top to bottom, such as "Power switch" and "Brightness
 * slider". Buttons have only their name, or "Name: value".
 */
export const listControls = () =>
  [...document.querySelectorAll('[role=switch], [role=slider], button')].map((control) => {
    const name = control.getAttribute('aria-label') ?? listTexts(control).join(': ');
    return control.role === 'button' ? name : `${name} ${control.role}`;
  });

/** Returns the texts in an element, each with its own line or style. */
function listTexts(element: Element): string[] {
  const texts = document.createTreeWalker(element, NodeFilter.SHOW_TEXT);
  const found: string[] = [];
  while (texts.nextNode()) found.push(texts.currentNode.textContent!.trim());
  return found.filter(Boolean);
}
