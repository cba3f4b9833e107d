/*
 * Shows the list of automations in a browser and checks what a switch press and the row menu do to
 * the store and the screen. The cloud's save call is a spy whose answer each test picks, so a save
 * can be held open, accepted or refused. Every test first puts its automations into a fresh store,
 * then renders the list, and reads results back from that same store.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { AutomationService } from '#/communication/cloud/api/automationService';
import { openTestControls } from '#/control/testing/openTestControls';
import { createDeferred } from '#/core/testing/createDeferred';
import { automationActions } from '#/devices/schedules/automationsSlice';
import { button } from '#/ui/testing/button';
import { lampsAtNoon } from '../testing/automations';
import { AutomationItem } from './AutomationItem';
import { AutomationListView } from './AutomationListView';

vi.mock('./AutomationItem', { spy: true }); // to count how often rows render

let home: ReturnType<typeof openTestControls>;
/**
 * The spy is created once for the whole file, so its calls and answers would carry over from test
 * to test without the reset below.
 */
const saveInCloud = vi.spyOn(AutomationService, 'saveAutomation');

beforeEach(() => {
  // The reset also removes the default answer, which is why a successful one is set again straight
  // away.
  saveInCloud.mockReset().mockResolvedValue(undefined);
  home = openTestControls();
});

describe('when the user switches an automation off', () => {
  // Locators search the page at each use, so they can be created before the list is shown.
  const toggle = page.getByRole('switch', { name: 'Lunch', exact: true });
  const saving = page.getByRole('progressbar', { name: 'saving' });

  it('the automation stays enabled until the cloud has saved the change', async () => {
    // The open promise stops the save halfway, which gives the test time to look at the state in
    // between.
    const response = createDeferred();
    saveInCloud.mockReturnValueOnce(response.promise);
    showAutomations('Lunch');

    await userEvent.click(toggle);
    await expect.element(saving).toBeVisible();
    await expect.poll(() => saveInCloud.mock.calls.length).toBe(1);
    // The request has been sent but not answered, so a store that changed on the press alone would
    // fail here.
    expect(stored('Lunch')?.isEnabled).toBe(true);

    response.resolve();
    await expect.element(saving).not.toBeInTheDocument();
    expect(stored('Lunch')?.isEnabled).toBe(false);
  });

  it('the automation and its switch are on again if the cloud refuses the change', async () => {
    saveInCloud.mockRejectedValueOnce(new Error('refused'));
    showAutomations('Lunch');

    await userEvent.click(toggle);

    const title = 'Automation service error occured'; // the app spells it like this
    await expect.element(page.getByRole('alertdialog', { name: title })).toBeVisible();
    await userEvent.click(button('OK'));
    await expect.element(toggle).toBeChecked();
    expect(stored('Lunch')?.isEnabled).toBe(true);
  });

  it('the rows of the other automations don’t render again', async () => {
    showAutomations('Lunch', 'Dinner', 'Tea');
    await expect.element(page.getByRole('switch', { name: 'Tea', exact: true })).toBeVisible();
    // Drops the renders of the first display, so that the count starts with the press.
    vi.mocked(AutomationItem).mockClear();

    await userEvent.click(toggle);
    await expect.poll(() => stored('Lunch')?.isEnabled).toBe(false);
    // The row renders once more when saving ends. Without this wait, that render could come after
    // the count was taken.
    await expect.element(saving).not.toBeInTheDocument();

    const renderedRows = vi.mocked(AutomationItem).mock.calls.map(([{ automation }]) => automation.name);
    expect(new Set(renderedRows)).toEqual(new Set(['Lunch']));
    // "Lunch" renders for the user's press, for the stored change, and when saving has ended.
    expect(renderedRows.length).toBeLessThanOrEqual(3);
  });
});

describe('the menu of the last automation in a long list', () => {
  const remove = button('Remove automation');

  beforeEach(async () => {
    // Fifteen rows above "Last" push it far down, where a menu opening at the row's top edge might
    // run off the screen.
    const others = Array.from({ length: 15 }, (_, index) => `Other ${index}`);
    showAutomations(...others, 'Last');
    await userEvent.click(button('menu Last'));
    await expect.element(remove).toBeVisible();
  });

  it('fits on the screen', async () => {
    // The menu slides in from the right, so its right edge needs polling. The slide starts only
    // after the menu's height is known, so the bottom edge can then be read once.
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

/**
 * In these tests an automation's name is also its key in the store. The result is undefined once
 * the automation is removed.
 */
function stored(name: string) {
  return home.store.getState().automations[name];
}
