import { expect } from 'vitest';
import { it } from './fixtures.ts';
import type { OpenPhone } from './testedApp.ts';

// A new screen slides over the home, with its list of devices and its tabs. Below the new screen, these must stay where
// they are, or users would see them jump when the screen slides away.

it('the home does not move while the screen of a lamp slides in and out', async ({ phone }) => {
  const home = await watchHome(phone);

  await phone.press('Sofa lamp');
  await phone.text('Kitchen lamp').waitFor({ state: 'hidden' });
  await phone.press('back');
  await untilSlidAway(phone, 'back');

  await home.expectNotToHaveMoved();
});

it('the home does not move while a form slides away', async ({ phone }) => {
  const home = await watchHome(phone);

  await phone.press('Add');
  await phone.press('Create room');
  await phone.text('Kitchen lamp').waitFor({ state: 'hidden' });
  await phone.press('close');
  await untilSlidAway(phone, 'close');

  await home.expectNotToHaveMoved();
});

/** Waits until the screen with this button has left the document. It is still there while it slides away. */
const untilSlidAway = ({ page }: OpenPhone, button: string) =>
  page.locator(`[aria-label="${button}"]`).waitFor({ state: 'detached' });

/** In every frame from now on, collects the places of the lower end of the list and of the tabs. */
async function watchHome({ page }: OpenPhone) {
  const places = await page.evaluateHandle(() => {
    // The tab's name may also contain the number of updates.
    const tab = document.querySelector('[role=tab][aria-label^=Settings]')!;
    // The list is the part around the lamp that can be scrolled.
    let list = document.querySelector('[aria-label="Sofa lamp"]')!;
    while (getComputedStyle(list).overflowY !== 'auto') list = list.parentElement!;
    const seen = new Set<string>();
    requestAnimationFrame(look);
    function look() {
      const { bottom, height } = list.getBoundingClientRect();
      const { left, top } = tab.getBoundingClientRect();
      const isVisible = height > 0; // the list isn't laid out while a form covers it
      if (isVisible)
        seen.add(`list until ${Math.trunc(bottom)}, tab at ${Math.trunc(left)}, ${Math.trunc(top)}`);
      requestAnimationFrame(look);
    }
    return seen;
  });
  return {
    async expectNotToHaveMoved() {
      const allPlaces = await places.evaluate((seen) => [...seen]);
      expect(allPlaces).toHaveLength(1); // any movement would add a second place
    },
  };
}
