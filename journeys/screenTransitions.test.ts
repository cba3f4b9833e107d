import { expect } from 'vitest';
import { it } from './fixtures.ts';
import type { OpenPhone } from './testedApp.ts';

// A new screen slides over the home. Below it, the list of devices and the tabs must stay where they are, or
// users would see them jump when the screen slides away.

it('the home does not move while the screen of a lamp slides in and out', async ({ phone }) => {
  const recording = await watchHome(phone);

  await phone.press('Sofa lamp');
  await untilHomeIsCovered(phone);
  await phone.press('back');
  await untilSlidAway(phone, 'back');

  await recording.expectNotToHaveMoved();
});

it('the home does not move while a form slides away', async ({ phone }) => {
  const recording = await watchHome(phone);

  await phone.press('Add');
  await phone.press('Create room');
  await untilHomeIsCovered(phone);
  await phone.press('close');
  await untilSlidAway(phone, 'close');

  await recording.expectNotToHaveMoved();
});

/** Waits until a new screen has slid over the home, which hides the lamps. */
const untilHomeIsCovered = (phone: OpenPhone) => phone.text('Kitchen lamp').waitFor({ state: 'hidden' });

/** Waits until the screen with this button has left the document. It is still there while it slides away. */
const untilSlidAway = ({ page }: OpenPhone, button: string) =>
  page.locator(`[aria-label="${button}"]`).waitFor({ state: 'detached' });

/** From now on, records in every frame where the home's list and tabs are. */
async function watchHome({ page }: OpenPhone) {
  const recordedPlaces = await page.evaluateHandle(() => {
    const tab = document.querySelector('[role=tab][aria-label^=Settings]')!;
    // The list is the part around the lamp that can be scrolled.
    let list = document.querySelector('[aria-label="Sofa lamp"]')!;
    while (getComputedStyle(list).overflowY !== 'auto') list = list.parentElement!;
    const places: object[] = [];
    requestAnimationFrame(recordFrame);
    return places;

    function recordFrame() {
      const { bottom, height } = list.getBoundingClientRect();
      const { left, top } = tab.getBoundingClientRect();
      const isVisible = height > 0; // the list has no height while a form covers it
      if (isVisible)
        places.push({ listBottom: Math.trunc(bottom), tabLeft: Math.trunc(left), tabTop: Math.trunc(top) });
      requestAnimationFrame(recordFrame);
    }
  });
  return {
    async expectNotToHaveMoved() {
      const places = await recordedPlaces.jsonValue();
      expect(places.length).toBeGreaterThan(1);
      for (const place of places) expect(place).toEqual(places[0]);
    },
  };
}
