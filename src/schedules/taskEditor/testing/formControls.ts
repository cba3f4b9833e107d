import { page } from 'vitest/browser';

/** Finds a field of a form that opens a choice, or a button in it. `name` can be a part of its text. */
export const field = (name: string) => page.getByRole('button', { name });

export const toggle = (name: string) => page.getByRole('switch', { name, exact: true });

/**
 * Returns all controls on the page, from top to bottom, such as "Power switch" and "Brightness slider". Buttons have only
 * their name, or "Name: value".
 */
export function listControls(): string[] {
  const controls = document.querySelectorAll<HTMLElement>('[role=switch], [role=slider], button');
  // biome-ignore lint/performance/useDomNodeTextContent: has a new line between the name of a button and its value
  return [...controls].map(({ role, ariaLabel, innerText }) => {
    const name = ariaLabel ?? innerText.replace('\n', ': ');
    return role === 'button' ? name : `${name} ${role}`;
  });
}
