import { beforeEach, describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls, type TestControls } from '#/control/testing/openTestControls';
import { ProductIds } from '#/core/productIds';
import { VacuumTile } from './VacuumTile';

describe('the tile of a vacuum', () => {
  const CHARGING = 11; // a status

  let home: TestControls;
  beforeEach(() => {
    home = openTestControls();
    const state = { battery: 62, workingstatus: CHARGING };
    const vacuum = home.addDevice('vacuum', state, { productId: ProductIds.ZR2 });
    home.show(<VacuumTile entity={vacuum} />);
  });

  it('still shows the battery level of a vacuum that is out of reach, but not what the vacuum is doing', async () => {
    await expect.element(page.getByText('62 %', { exact: true })).toBeVisible();
    await expect.element(page.getByText('Charging')).toBeVisible();

    home.setConnection('vacuum', { status: 'unreachable' });

    await expect.element(page.getByText('Charging')).not.toBeInTheDocument();
    await expect.element(page.getByText('62 %', { exact: true })).toBeVisible();
  });

  it('has a hidden button that sends the vacuum to its dock', async () => {
    const GO_TO_DOCK = 9; // a mode
    await expect.element(page.getByText('Charging')).toBeVisible(); // the tile is ready
    // The keyboard's focus makes the hidden button appear, as a swipe does on a phone.
    document.querySelector<HTMLElement>('[aria-label="Dock"]')!.focus();

    await page.getByRole('button', { name: 'Dock' }).click();

    expect(home.takeSent()).toEqual([{ to: 'vacuum', workingmode: GO_TO_DOCK }]);
  });
});
