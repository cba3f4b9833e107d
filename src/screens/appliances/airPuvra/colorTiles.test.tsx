import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { addPurifier, showLight } from './testing/purifierLight';

it('the tiles for the colours of a purifier’s light are in rows of two', async () => {
  const home = openTestControls();
  addPurifier(home, 'purifier');
  showLight(home, 'purifier');

  await replaceColourWheelByTiles();

  await expect.element(page.getByRole('button', { name: 'Crimson', exact: true })).toBeVisible();
  expect(buttonsInRowOf('Red')).toEqual(['Red', 'Crimson']);
});

const replaceColourWheelByTiles = () => page.getByRole('button', { name: 'switch view' }).click();

/** Returns the names of all buttons that are at the same height as this one, from left to right. */
function buttonsInRowOf(name: string) {
  const buttons = page.getByRole('button').elements();
  const nameOf = (button: Element) => button.ariaLabel ?? button.textContent;
  const topOf = (button: Element) => button.getBoundingClientRect().top;
  const rowTop = topOf(buttons.find((button) => nameOf(button) === name)!);
  return buttons.filter((button) => topOf(button) === rowTop).map(nameOf);
}
