import { page } from 'vitest/browser';

export const toggle = (name: string) => page.getByRole('switch', { name, exact: true });

/**
 * Returns all controls on the page, from top to bottom, such as "Power switch" and "Brightness slider". Buttons have only
 * their name, or "Name: value".
 */
export function listControls(): string[] {
  const controls = document.querySelectorAll<HTMLElement>('[role=switch], [role=slider], button');
  // biome-ignore lint/performance/useDomNodeTextContent: has a new line between the name of a button and its value
  return [...controls].map(({ role, ariaLabel, innerText }) => {
    const name = ariaLabel ?? innerText.replaceAll('\n', ': ');
    return role === 'button' ? name : `${name} ${role}`;
  });
}
