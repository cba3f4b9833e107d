import { type Locator, userEvent } from 'vitest/browser';

/** Focuses a control and presses a key, such as "{Enter}". */
export async function pressKey(control: Locator, key: string): Promise<void> {
  (control.element() as HTMLElement).focus();
  await userEvent.keyboard(key);
}
