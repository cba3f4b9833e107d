/*
 * Shows a screen that renders null and checks that the page then has neither an h1 nor an element
 * with the heading role.
 */
import { expect, test } from 'vitest';
import { openTestControls } from '#/control/testing/openTestControls';
import { TestScreens } from '#/control/testing/TestScreens';
import { navigationRef } from '#/core/navigation/navigation';

const Empty = () => null;

test('a screen that has not rendered yet has no heading that could take the focus', async () => {
  openTestControls().show(<TestScreens screens={{ Empty }} />);
  // Without this wait, the check below would pass before anything is on the page.
  await expect.poll(() => navigationRef.isReady()).toBe(true);
  expect(document.querySelectorAll('h1, [role=heading]')).toHaveLength(0);
});
