import { expect } from 'vitest';
import { userEvent } from 'vitest/browser';
import { slider } from './sliders';

/** Presses a key on the brightness slider that is shown, as soon as it is visible. */
export async function makeTenPercentBrighter(): Promise<void> {
  await expect.element(slider).toBeVisible();
  (slider.element() as HTMLElement).focus();
  await userEvent.keyboard('{PageUp}');
}
