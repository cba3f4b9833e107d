/*
 * Runs the automation form in a browser, with a test home that starts with one lamp. Each test
 * stores an automation and opens it from the list with `openForm`, then checks the screen or
 * edits, saves and reads the store. The cloud call is a spy that succeeds unless a test gives it
 * another reply, so the tests decide when and how saving ends. Home, screens and spy are set up
 * anew before each test.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { AutomationService } from '#/communication/cloud/api/automationService';
import { chooseDevices } from '#/control/testing/choose';
import { openTestControls } from '#/control/testing/openTestControls';
import { getOpenScreen, showScreens } from '#/control/testing/showScreens';
import { ModalRoute } from '#/core/navigation/routes';
import { ProductIds } from '#/core/productIds';
import { RequestFailure } from '#/core/requests/request';
import { createDeferred } from '#/core/testing/createDeferred';
import { deviceActions } from '#/devices/devicesSlice';
import type { Automation } from '#/devices/schedules/automation';
import { automationActions } from '#/devices/schedules/automationsSlice';
import { button } from '#/ui/testing/button';
import { lampsAtNoon } from '../testing/automations';
import { AutomationScreen } from './AutomationScreen';
import { EditActionScreen } from './EditActionScreen';
import { EditAutomationScreen } from './EditAutomationScreen';

/** An automation with the action "Light", which switches the lamp on at noon. */
const lunch = lampsAtNoon('Lunch', ['lamp']);

/** The name in the open form, which is on top of the list. */
const nameField = page.getByLabelText('Name').last();
const saveButton = button('Save automation');
const saveInCloud = vi.spyOn(AutomationService, 'saveAutomation');

/**
 * Replaced before each test, so the helpers read it when they run and keep no copy of its store.
 */
let home: ReturnType<typeof openTestControls>;
/**
 * Reads the current state at each call, which polling depends on. It looks for the id of `lunch`,
 * so a test that stores another automation can use it only if that one has the same id.
 */
const getStored = () => home.store.getState().automations[lunch.id];

beforeEach(async () => {
  // The reset also drops replies queued for a single call, so one that a test didn't use can't
  // reach the next test. The default success has to be set again after it.
  saveInCloud.mockReset().mockResolvedValue(undefined);
  home = openTestControls();
  home.addDevice('lamp', {});
  // The route for selecting devices shows nothing here, because `selectDevicesOfAction` supplies
  // the choice through `chooseDevices`.
  await showScreens(home, {
    List: <AutomationScreen />,
    [ModalRoute.EDIT_AUTOMATION]: <EditAutomationScreen />,
    [ModalRoute.EDIT_ACTION]: <EditActionScreen />,
    [ModalRoute.SELECT_DEVICES]: null,
  });
});

it('a new name doesn’t undo changes from another phone', async () => {
  await openForm(lunch);
  await userEvent.fill(nameField, 'Dinner');

  // This update arrives while the form is open. The form compares its draft with the automation as
  // it was on opening, so only the name counts as the user's change, and the three fields set here
  // must survive the merge.
  const fromOtherPhone = { ...lunch, isEnabled: false, triggers: [], soundEnabled: true };
  home.store.dispatch(automationActions.updateAutomation(fromOtherPhone));
  await save();

  expect(getStored()).toEqual({ ...fromOtherPhone, name: 'Dinner' });
});

it('a double tap saves an automation only once', async () => {
  await openForm(lunch);
  await userEvent.fill(nameField, 'Dinner');

  // The reply is held back until both clicks are done, so the second one falls into the running
  // save. With an immediate reply, the first save could be over before the second click.
  const response = createDeferred();
  saveInCloud.mockReturnValueOnce(response.promise);
  await userEvent.dblClick(saveButton);
  response.resolve();

  await expect.poll(() => getStored()?.name).toBe('Dinner');
  await expect.poll(getOpenScreen).toBe('List');
  // Counted only after the form has closed, so that a second request has had time to show up.
  expect(saveInCloud).toHaveBeenCalledOnce();
});

it('if the cloud refuses a new name, it stays in the form, and the user can try again', async () => {
  await openForm(lunch);
  await userEvent.fill(nameField, 'Dinner');

  // For this message, the app shows a text of its own.
  const data = { message: 'Duplicate device state trigger found' };
  // Only the next call fails. The later `save` gets the default success from `beforeEach` again.
  saveInCloud.mockRejectedValueOnce(new RequestFailure('400', '', { status: 400, headers: {}, data }));
  await userEvent.click(saveButton);
  await expect.element(page.getByRole('alertdialog', { name: 'Duplicate trigger' })).toBeVisible();
  await userEvent.click(button('OK'));
  await expect.element(nameField).toHaveValue('Dinner');
  // A refused save must not touch the store: the draft says "Dinner" while the stored automation
  // is still called "Lunch".
  expect(getStored()?.name).toBe('Lunch');

  await save();
  expect(getStored()?.name).toBe('Dinner');
});

describe('the only lamp at home', () => {
  it('isn’t available for another action if the automation already uses it', async () => {
    await openForm(lampsAtNoon('Lunch', ['lamp']));

    await expect.element(page.getByText('Available devices: 0')).toBeVisible();
    await expect.element(page.getByText('Add new action')).not.toBeInTheDocument();
  });

  it('is available if the automation only uses a lamp that is no longer at home', async () => {
    // This id matches no device at home, so it doesn't use up the lamp that is there, and one
    // device stays available instead of none.
    await openForm(lampsAtNoon('Lunch', ['removed lamp']));

    await expect.element(page.getByText('Available devices: 1')).toBeVisible();
    await expect.element(page.getByText('Add new action')).toBeVisible();
  });
});

it('an automation can’t be saved after another phone has removed its only lamp', async () => {
  await openForm(lunch);
  // Checked first, so that the disabled button below is known to come from the removal and not
  // from how the form opened.
  await expect.element(saveButton).toBeEnabled();

  // Goes straight to the store while the form is open, as a change from elsewhere would. The
  // action loses its only device, so its row has to disappear, and without an action there is
  // nothing to save.
  home.store.dispatch(deviceActions.removeDevice({ localDeviceId: 'lamp' }));

  const action = page.getByRole('button', { name: /^Light/ });
  await expect.element(action).not.toBeInTheDocument();
  await expect.element(saveButton).toBeDisabled();
});

// Only automations that play a sound have the field `soundEnabled`.
it('an automation loses `soundEnabled` when the user removes its only sound', async () => {
  // This is the only action with `audio`, so once it is removed, nothing in the automation plays a
  // sound.
  const rain = { name: 'Rain', entityInfo: [], audio: { natureSound: { id: 1 } } };
  await openForm({ ...lunch, actions: [...lunch.actions, rain], soundEnabled: true });

  const removeButton = button('Remove Rain').element() as HTMLElement;
  removeButton.click(); // it is covered until the user swipes the action aside
  await save();

  // `toEqual` would also accept a key whose value is undefined. `toStrictEqual` demands that the
  // key is gone.
  expect(getStored()).toStrictEqual(lunch); // which has no `soundEnabled`
});

// Each action is for one kind of device. In actions for lamps, the editor also stores the fade.
it('an action becomes two if the user selects a lamp and a vacuum for it', async () => {
  home.addDevice('vacuum', {}, { productId: ProductIds.ZR2 });
  await openForm(lunch);
  await selectDevicesOfAction(['lamp', 'vacuum']);
  await save();

  // The action editor submits one record for each device type. Both keep the name "Light", and
  // together they replace the old action instead of standing beside it.
  expect(getStored()).toStrictEqual({
    ...lunch,
    actions: [
      {
        name: 'Light',
        entityInfo: [{ localDeviceId: 'lamp', productId: ProductIds.E27_RGB }],
        service: { deviceType: 'light', state: { status: 'on', fade: { in: 0 } } },
      },
      {
        name: 'Light',
        entityInfo: [{ localDeviceId: 'vacuum', productId: ProductIds.ZR2 }],
        service: { deviceType: 'vacuumrobot', state: { cleaning: 'off' } }, // the default for vacuums
      },
    ],
  });
});

it('a lamp that is no longer at home leaves the action, even if the user selects the same devices again', async () => {
  await openForm(lampsAtNoon('Lunch', ['lamp', 'removed lamp']));
  // For the devices at home, this is the selection that the action already had. The stored action
  // lists two ids, though, so saving has to rewrite it with one.
  await selectDevicesOfAction(['lamp']);
  await save();

  // `toMatchObject` also compares the lengths of arrays, so a second device or a second action
  // would fail here. Fields that aren't listed, such as `service`, are ignored.
  expect(getStored()?.actions).toMatchObject([{ entityInfo: [{ localDeviceId: 'lamp' }] }]);
});

/** Stores an automation, and opens its form from the list. */
async function openForm(automation: Automation) {
  // The form is opened by clicking the automation's name, so the name must be unique in the list.
  home.store.dispatch(automationActions.addAutomation(automation));
  await userEvent.click(button(automation.name));
}

/** Selects devices for the action "Light", in place of those that it had. */
async function selectDevicesOfAction(ids: string[]) {
  await userEvent.click(button(/^Light/));
  await userEvent.click(button(/^Devices/));
  // Stands in for the user's choice on the empty device screen. Each id must belong to a device in
  // the store, because the `!` only silences the type check and would let an undefined device
  // through.
  chooseDevices(ids.map((id) => home.store.getState().devices[id]!));
  await userEvent.click(button('Save action'));
}

/**
 * A refused save leaves the form open, so the return to the list tells the tests that saving has
 * succeeded and the store can be read.
 */
async function save() {
  await userEvent.click(saveButton);
  await expect.poll(getOpenScreen).toBe('List');
}
