import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { showScreens } from '#/control/testing/showScreens';
import { appActions, getConfig } from '#/core/appSlice';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { ProductIds } from '#/core/productIds';
import type { AutomationTrigger } from '#/devices/schedules/automation';
import { button } from '#/ui/testing/button';
import { EditConditionScreen } from './EditConditionScreen';
import { EditTriggerScreen } from './EditTriggerScreen';

/*
 * A trigger starts an automation, and a condition says when the automation may run. Users edit both in the same editor,
 * on `EditTriggerScreen` and `EditConditionScreen`. Triggers and conditions for sunrise or sunset contain a place. In
 * these tests, the phone is in Munich.
 */

const MUNICH = { latitude: 48.1, longitude: 11.5, timeZone: 'Europe/Berlin' };
const MADRID = { latitude: 40.4, longitude: -3.7, timeZone: 'Europe/Madrid' };
/** Is saved if the app doesn't know where the phone is. */
const DEFAULT_PLACE = { latitude: 53, longitude: 10, timeZone: 'UTC' };

const phone = vi.hoisted(() => ({ permission: 'granted' }));
vi.mock('#/platform/location', async (load) => ({
  ...(await load<object>()),
  getLocationPermission: async () => phone.permission,
  getPosition: async () => ({ latitude: 48.1, longitude: 11.5 }),
}));
vi.mock('#/platform/timeZone', async (load) => ({
  ...(await load<object>()),
  getTimeZone: () => 'Europe/Berlin',
}));

let home: ReturnType<typeof openTestControls>;
/** Passes the saved trigger or condition to the form of the automation. */
const handleSubmit = vi.fn();

beforeEach(async () => {
  handleSubmit.mockClear();
  phone.permission = 'granted';
  home = openTestControls();
  await showScreens(home, {
    Form: null,
    [ModalRoute.EDIT_TRIGGER]: <EditTriggerScreen />,
    [ModalRoute.EDIT_CONDITION]: <EditConditionScreen />,
  });
});

describe('when the user renames a trigger for sunrise or sunset,', () => {
  it.each([
    [
      'it keeps its place, even if the phone is somewhere else',
      { permission: 'granted', place: MADRID, savedPlace: MADRID },
    ],
    [
      'the phone’s place replaces the default place',
      { permission: 'granted', place: DEFAULT_PLACE, savedPlace: MUNICH },
    ],
    [
      'it keeps the default place if the app may not read the phone’s position',
      { permission: 'denied', place: DEFAULT_PLACE, savedPlace: DEFAULT_PLACE },
    ],
  ])('%s', async (_, { permission, place, savedPlace }) => {
    phone.permission = permission;
    const sunSet = { offset: '-90', dayOfWeek: [7, 6] }; // 90 minutes before sunset at weekends
    openTrigger({ name: 'Dusk', sun: { ...place, sunSet } });
    await renameAndSave();
    expect(handleSubmit).toHaveBeenCalledExactlyOnceWith({
      name: 'New name',
      sun: { ...savedPlace, sunSet },
    });
  });

  // This is how users move a trigger to the place where they are now.
  it('the phone’s place replaces any other if the user also selects "Sun" again', async () => {
    const sunRise = { offset: '+5', dayOfWeek: [1] };
    openTrigger({ name: 'Dawn', sun: { ...MADRID, sunRise } });
    await userEvent.click(button('Schedule'));
    await userEvent.click(button('Sun'));
    await renameAndSave();
    expect(handleSubmit).toHaveBeenCalledExactlyOnceWith({ name: 'New name', sun: { ...MUNICH, sunRise } });
  });

  async function renameAndSave() {
    await userEvent.fill(page.getByLabelText('Name'), 'New name');
    await userEvent.click(button('Save trigger'));
  }
});

// The editor looks up a trigger's colour in the app's list, which can arrive late.
it('a trigger keeps its colour even if the list of colours arrives after the editor has opened', async () => {
  const inkColour = { red: 1, green: 2, blue: 3 };
  const ink = { id: 99, color: '#010203', label: { en: 'Ink', de: 'Tinte' } }; // as in the app's list
  const trigger: AutomationTrigger = {
    name: 'Dark',
    device: {
      entityInfo: [{ localDeviceId: 'lamp', productId: ProductIds.E27_RGB }],
      service: { deviceType: 'light', state: { status: 'on', color: inkColour } },
    },
  };
  home.addDevice('lamp', {});
  openTrigger(trigger);
  await expect.element(page.getByText('Lamp as Trigger')).toBeVisible(); // the headline of the fields for lamps

  const config = { ...getConfig(home.store.getState()), customColors: [ink] };
  home.store.dispatch(appActions.setConfig(config));
  await expect.element(page.getByText('Ink')).toBeVisible();
  await userEvent.click(button('Save trigger'));

  expect(handleSubmit).toHaveBeenCalledExactlyOnceWith(trigger);
});

describe('a new condition for sunsets on Fridays', () => {
  const before = page.getByRole('checkbox', { name: 'Before' });
  const after = page.getByRole('checkbox', { name: 'After' });

  beforeEach(async () => {
    navigate(ModalRoute.EDIT_CONDITION, { handleSubmitCondition: handleSubmit });
    await userEvent.click(button('Sun'));
    await userEvent.click(button('Friday'));
    await userEvent.click(page.getByRole('checkbox', { name: 'Sunset' }));
  });

  it('can be saved once "before" or "after" is chosen', async () => {
    await expect.element(button('Save')).toBeDisabled();
    await userEvent.click(after);
    await expect.element(button('Save')).toBeEnabled();
  });

  it('is for "before" if the user chooses "after" and then "before"', async () => {
    await userEvent.click(after);
    await userEvent.click(before);
    await userEvent.click(button('Save'));

    expect(handleSubmit).toHaveBeenCalledExactlyOnceWith({
      name: 'Condition 1',
      sun: { ...MUNICH, sunSet: { offset: '-', dayOfWeek: [5] } }, // before sunset on Fridays
    });
  });
});

function openTrigger(trigger: AutomationTrigger) {
  navigate(ModalRoute.EDIT_TRIGGER, { handleSubmitTrigger: handleSubmit, trigger });
}
