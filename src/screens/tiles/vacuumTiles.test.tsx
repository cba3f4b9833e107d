import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { createVacuum } from '#/devices/testing/deviceRecords';
import { GroupTile } from './GroupTile';
import { VacuumTile } from './VacuumTile';

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
});

describe('the tile of a vacuum', () => {
  const CHARGING = 11; // a status
  const vacuum = createVacuum('vacuum', { name: 'Vacuum' });
  beforeEach(() => {
    home.addDevice('vacuum', { battery: 62, workingstatus: CHARGING }, vacuum);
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
    revealDockButton();

    await page.getByRole('button', { name: 'Dock' }).click();

    expect(home.takeSent()).toEqual([{ to: 'vacuum', workingmode: GO_TO_DOCK }]);
  });

  /** The keyboard's focus makes the hidden button appear, as a swipe does on a phone. */
  function revealDockButton() {
    document.querySelector<HTMLElement>('[aria-label="Dock"]')!.focus();
  }
});

it('the tile of a group of vacuums opens the group even if the press hits the battery level', async () => {
  home.addDevice('vacuum', { battery: 62 }, createVacuum('vacuum'));
  home.addGroup('Cleaners', ['vacuum']);
  const open = vi.fn();
  home.show(<GroupTile group={home.store.getState().deviceGroups.list[0]!} onPress={open} />);
  await expect.element(page.getByText('62 %')).toBeVisible();

  // `force` is needed because the text belongs to a larger button, the tile.
  await page.getByText('62 %').click({ force: true });

  expect(open).toHaveBeenCalledOnce();
});
