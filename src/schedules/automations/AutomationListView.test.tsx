import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { AutomationService } from '#/communication/cloud/api/automationService';
import { openTestControls } from '#/control/testing/openTestControls';
import { automationActions } from '#/devices/schedules/automationsSlice';
import { createDeferred } from '#/devices/testing/createDeferred';
import { button } from '#/effects/testing/showScreens';
import { duplicateTrigger, lampsAtNoon } from '../testing/automations';
import { AutomationListView } from './AutomationListView';

/** Called whenever a row renders, because each row contains one menu icon. */
const rowRendered = vi.hoisted(() => vi.fn());
vi.mock('#/icons', async (load) => ({
  ...(await load<object>()),
  KebabMenuIcon: () => {
    rowRendered();
    return <div style={{ width: 24, height: 24 }} />;
  },
}));

let home: ReturnType<typeof openTestControls>;
const saveInCloud = vi.spyOn(AutomationService, 'saveAutomation');

beforeEach(() => {
  rowRendered.mockClear();
  saveInCloud.mockReset().mockResolvedValue(undefined);
  home = openTestControls();
});

describe('the switch of an automation', () => {
  const toggle = page.getByRole('switch', { name: 'Lunch', exact: true });

  it('shows that its change is being saved', async () => {
    showAutomations('Lunch');
    const response = createDeferred();
    saveInCloud.mockReturnValueOnce(response.promise);
    const saving = page.getByRole('progressbar', { name: 'saving' });

    await userEvent.click(toggle);

    await expect.element(saving).toBeVisible();
    expect(stored('Lunch')?.isEnabled).toBe(true);

    await expect.poll(() => saveInCloud.mock.calls.length).toBe(1);
    response.resolve();

    await expect.element(saving).not.toBeInTheDocument();
    expect(stored('Lunch')?.isEnabled).toBe(false);
  });

  it('goes back if the cloud refuses the change', async () => {
    showAutomations('Lunch');
    saveInCloud.mockRejectedValueOnce(duplicateTrigger);

    await userEvent.click(toggle);

    const alert = page.getByRole('alertdialog', { name: 'Automation service error occured' });
    await expect.element(alert).toBeVisible();
    await userEvent.click(button('OK'));
    await expect.element(toggle).toBeChecked();
    expect(stored('Lunch')?.isEnabled).toBe(true);
  });

  it('renders only its own row', async () => {
    showAutomations('Lunch', ...createNames(99));
    await expect.poll(() => rowRendered.mock.calls.length).toBe(100);
    rowRendered.mockClear();

    await userEvent.click(toggle);

    await expect.poll(() => stored('Lunch')?.isEnabled).toBe(false);
    // The row renders once for the user's choice, once for the store, and once when saving has ended.
    expect(rowRendered.mock.calls.length).toBeLessThanOrEqual(3);
  });
});

describe('the menu of the last automation', () => {
  const remove = button('Remove automation');

  beforeEach(async () => {
    const moreThanFitOnTheScreen = createNames(15);
    showAutomations(...moreThanFitOnTheScreen, 'Last');
    await userEvent.click(button('menu Last'));
    await expect.element(remove).toBeVisible();
  });

  it('fits on the screen', async () => {
    await expect.poll(() => remove.element().getBoundingClientRect().right).toBeLessThanOrEqual(innerWidth);
    expect(remove.element().getBoundingClientRect().bottom).toBeLessThanOrEqual(innerHeight);
  });

  it('removes the automation and closes', async () => {
    await userEvent.click(remove);

    await expect.poll(() => stored('Last')).toBeUndefined();
    await expect.element(remove).not.toBeInTheDocument();
  });
});

function showAutomations(...names: string[]) {
  for (const name of names) home.store.dispatch(automationActions.addAutomation(lampsAtNoon(name)));
  home.show(<AutomationListView />);
}

function createNames(count: number) {
  return Array.from({ length: count }, (_, index) => `Other ${index}`);
}

function stored(name: string) {
  return home.store.getState().automations[name];
}
