import { expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { AutomationService } from '#/communication/cloud/api/automationService';
import { openTestControls } from '#/control/testing/openTestControls';
import { automationActions } from '#/devices/schedules/automationsSlice';
import { lampsAtNoon } from '../testing/automations';
import { AutomationItem } from './AutomationItem';
import { AutomationListView } from './AutomationListView';

/** Counts how often the rows of the list render. */
vi.mock('./AutomationItem', async (load) => {
  const { AutomationItem } = await load<typeof import('./AutomationItem')>();
  return { AutomationItem: vi.fn(AutomationItem) };
});

it('when the user switches an automation off, the rows of the others don’t render again', async () => {
  vi.spyOn(AutomationService, 'saveAutomation').mockResolvedValue(undefined);
  const home = openTestControls();
  for (const name of ['Lunch', 'Dinner', 'Tea'])
    home.store.dispatch(automationActions.addAutomation(lampsAtNoon(name)));
  home.show(<AutomationListView />);
  await expect.element(page.getByRole('switch', { name: 'Tea', exact: true })).toBeVisible();
  vi.mocked(AutomationItem).mockClear();

  await userEvent.click(page.getByRole('switch', { name: 'Lunch', exact: true }));
  await expect.poll(() => home.store.getState().automations.Lunch?.isEnabled).toBe(false);
  await expect.element(page.getByRole('progressbar', { name: 'saving' })).not.toBeInTheDocument();

  const renderedRows = vi.mocked(AutomationItem).mock.calls.map(([{ automation }]) => automation.name);
  expect(new Set(renderedRows)).toEqual(new Set(['Lunch']));
  // "Lunch" renders for the user's press, for the stored change, and when saving has ended.
  expect(renderedRows.length).toBeLessThanOrEqual(3);
});
