/*
 * Opens the step for an LED strip, presses the button twice and checks both the events and the
 * commands sent.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { ProductIds } from '#/core/productIds';
import { openStep } from './testing/openStep';

test('a new LED strip measures its length only once, even after a double click', async () => {
  const { home, events } = await openStep('LENGTH_DETECTION', { productId: ProductIds.LED_STRIP_RGBCW });
  const next = page.getByRole('button', { name: 'Next' }).element() as HTMLElement;

  // Native clicks need no await, so the second follows while the first task is still waiting.
  next.click();
  next.click();

  await expect.poll(() => events).toEqual([{ type: 'NEXT' }]);
  expect(home.takeSent()).toEqual([
    // The setup continues even if this fails.
    { to: 'new', length_detection: 1, disableOnErrorDisconnection: true },
  ]);
});
