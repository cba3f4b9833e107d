import { beforeEach, describe, expect, it, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls, type TestControls } from '#/control/testing/openTestControls';
import { showScreens } from '#/control/testing/showScreens';
import { DeviceSettingsRoute } from '#/core/navigation/routes';
import { ProductIds } from '#/core/productIds';
import { button } from '#/ui/testing/button';
import { MaintenanceDetailScreen } from './MaintenanceDetailScreen';
import { VacuumAllControlWidget } from './VacuumAllControlWidget';
import { VacuumCleanerGroupControlsWidget } from './VacuumCleanerGroupControlsWidget';

// The numbers that vacuums use for their modes, and for a status.
const SURFACE_ECO = 2;
const SMART_PUVR = 3;
const EDGES = 4;
const SPOT = 6;
const CHARGING = 11;

const VACUUM = { productId: ProductIds.ZR2 };

let home: TestControls;
beforeEach(() => {
  home = openTestControls();
});

describe('the screen of a vacuum', () => {
  beforeEach(() => {
    home.show(<VacuumAllControlWidget entity={home.addDevice('vacuum', {}, VACUUM)} />);
  });

  it('has a dock button that looks disabled while the vacuum is charging', async () => {
    home.report('vacuum', { workingstatus: CHARGING });

    await expect.element(button('DOCK')).toBeDisabled();
    expect(opacityOf('DOCK')).toBeLessThan(opacityOf('FIND'));
  });

  it('has a mode button that names the current mode', async () => {
    home.report('vacuum', { workingmode: SMART_PUVR });
    await expect.element(button('PUVRA MODE: Smart Puvr')).toBeVisible();

    home.report('vacuum', { workingmode: SPOT });

    await expect.element(button('PUVRA MODE: Spot')).toBeVisible();
  });

  it('sends only the first and the last mode if the user quickly tries several', async () => {
    await button(/^PUVRA MODE/).click();
    await button('Spot').hover(); // waits until the list of modes has opened, and no longer moves
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
    onTestFinished(() => void vi.useRealTimers());

    await button('Spot').click();
    expect(home.takeSent()).toEqual([{ to: 'vacuum', workingmode: SPOT }]);

    await button('Corners & Edges').click();
    vi.advanceTimersByTime(400);
    await button('Surface Eco').click();

    // The vacuum gets the last mode when the user has pressed nothing else for a second.
    vi.advanceTimersByTime(999);
    expect(home.takeSent()).toEqual([]);
    vi.advanceTimersByTime(1);
    expect(home.takeSent()).toEqual([{ to: 'vacuum', workingmode: SURFACE_ECO }]);
  });

  it('keeps a closed fault hidden until a different fault is reported', async () => {
    const dirtySensor = page.getByText('Sensor dirty'); // the app's text for the fault "FAULT_CLIFF"
    home.report('vacuum', { errors: ['FAULT_CLIFF'] });
    await expect.element(dirtySensor).toBeVisible();

    await button('Close').click();
    await expect.element(dirtySensor).not.toBeInTheDocument();

    // The vacuum reports the fault again when it is back in its dock.
    home.report('vacuum', { errors: ['FAULT_CLIFF'], workingstatus: CHARGING });
    await expect.element(button('DOCK')).toBeDisabled();
    await expect.element(dirtySensor).not.toBeInTheDocument();

    home.report('vacuum', { errors: ['FAULT_LOWPOWER'] });
    await expect.element(page.getByText('Low battery')).toBeVisible();
  });

  /** Returns the opacity of the most transparent part of a button. */
  function opacityOf(name: string): number {
    const parts = [...button(name).element().querySelectorAll('*')];
    return Math.min(...parts.map((part) => Number(getComputedStyle(part).opacity)));
  }
});

test('the runtime of a filter counts from 0 again after a reset', async () => {
  // 80 % of 9000 minutes are left, so 20 % are used.
  home.addDevice('vacuum', { filter: 80, filter_tresh: 9_000 }, VACUUM);
  const screens = { [DeviceSettingsRoute.MAINTENANCE_DETAIL]: <MaintenanceDetailScreen /> };
  await showScreens(home, screens, { params: { selectedItem: 'filter', localDeviceId: 'vacuum' } });
  await expect.element(page.getByText('Total runtime 30 hours')).toBeVisible();

  await button('Reset runtime').click();
  expect(home.takeSent()).toEqual([{ to: 'vacuum', action: 'reset', filter: true }]);
  home.report('vacuum', { filter: true }); // the vacuum confirms the reset

  await expect.element(page.getByText('Total runtime 0 hours')).toBeVisible();
});

test('a group sends a new mode to all members within reach, even if their current modes differ', async () => {
  home.addDevice('hall', { workingmode: SMART_PUVR }, VACUUM);
  home.addDevice('kitchen', { workingmode: SPOT }, VACUUM);
  home.addDevice('garage', {}, VACUUM);
  home.setConnection('garage', { status: 'offline' }); // out of reach
  const group = home.addGroup('group', ['hall', 'kitchen', 'garage']);
  home.show(<VacuumCleanerGroupControlsWidget entity={group} />);

  await button(/^PUVRA MODE/).click();
  await button('Corners & Edges').click();

  expect(home.takeSent()).toEqual([
    { to: 'hall', workingmode: EDGES },
    { to: 'kitchen', workingmode: EDGES },
  ]);
});
