import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { ProductIds } from '#/core/productIds';
import { openStep } from './testing/openStep';

test('a new LED strip measures its length only once, even after a double click', async () => {
  const { home, events } = await openStep('LENGTH_DETECTION', { productId: ProductIds.LED_STRIP_RGBCW });
  const next = page.getByRole('button', { name: 'Next' }).element() as HTMLElement;

  next.click();
  next.click();

  await expect.poll(() => events).toEqual([{ type: 'NEXT' }]);
  const measureLength = { type: 'request', length_detection: 1 };
  const options = { disableOnErrorDisconnection: true }; // the setup continues even if it fails
  expect(home.takeSent()).toEqual([['new', measureLength, options]]);
});
