import { expect } from 'vitest';
import { it } from './fixtures.ts';
import type { OpenPhone } from './testedApp.ts';

it('each swipe leads to the next page of the intro', async ({ openNewPhone }) => {
  const phone = await openNewPhone({ page: { hasTouch: true } });
  await untilPagesHavePlaces(phone);

  for (const title of ['Switch on', 'Connect', 'Enjoy']) {
    await swipeToNextPage(phone);
    await untilInPlace(phone, title);
  }
});

it('the last page of the intro can be used while it still slides in', async ({ openNewPhone }) => {
  const phone = await openNewPhone({ page: { hasTouch: true } });
  for (const title of ['Switch on', 'Connect']) {
    await phone.press('Next');
    await untilInPlace(phone, title);
  }

  // The page slides by the clock. So if the clock stops 50 ms after the swipe, the page stays where it is by then.
  const now = Date.now();
  await phone.page.clock.setFixedTime(now);
  await swipeToNextPage(phone);
  await phone.page.clock.setFixedTime(now + 50);

  await phone.button('Sign up').waitFor();
  expect(await distanceOf(phone, 'Enjoy')).toBeGreaterThan(0);
});

/** Waits until all pages of the intro have their places next to each other. Before that, they can't be swiped. */
const untilPagesHavePlaces = ({ page }: OpenPhone) =>
  page.getByRole('heading', { name: 'Switch on', includeHidden: true }).waitFor({ state: 'attached' });

const swipeToNextPage = (phone: OpenPhone) => phone.swipe({ x: 320, y: 300 }, { x: 60, y: 300 });

const untilInPlace = (phone: OpenPhone, title: string) =>
  expect.poll(() => distanceOf(phone, title), { message: `pixels until "${title}" is in place` }).toBe(0);

/** Returns how many pixels the page with this title still has to slide. */
const distanceOf = ({ page }: OpenPhone, title: string) =>
  page.getByRole('heading', { name: title }).evaluate((heading) => {
    const { left, right } = heading.getBoundingClientRect();
    return Math.round(Math.abs(left + right - innerWidth) / 2);
  });
