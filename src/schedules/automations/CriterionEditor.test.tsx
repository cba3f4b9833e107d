import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import type { AutomationTrigger } from '#/devices/schedules/automation';
import { button, EmptyScreen, showScreens } from '#/effects/testing/showScreens';
import { EditConditionScreen } from './EditConditionScreen';
import { EditTriggerScreen } from './EditTriggerScreen';

/*
 * A trigger starts an automation, and a condition says when the automation may run. Those that depend on the sun
 * contain a position. In these tests, the phone is in Munich.
 */

const MUNICH = { latitude: 48.1, longitude: 11.5 };
const MADRID = { latitude: 40.4, longitude: -3.7 };
/** The position that is saved while the app doesn't know the phone's. */
const DEFAULT_POSITION = { latitude: 53, longitude: 10 };

const phone = vi.hoisted(() => ({ permission: 'granted' }));
vi.mock('#/platform/location', async (load) => ({
  ...(await load<object>()),
  getLocationPermission: async () => phone.permission,
  getPosition: async () => MUNICH,
}));

const screens = {
  Form: EmptyScreen, // the automation's form, from which the other two are opened
  [ModalRoute.EDIT_TRIGGER]: EditTriggerScreen,
  [ModalRoute.EDIT_CONDITION]: EditConditionScreen,
};

let home: ReturnType<typeof openTestControls>;
const handleSubmitCondition = vi.fn();
const handleSubmitTrigger = vi.fn();

beforeEach(async () => {
  vi.clearAllMocks();
  phone.permission = 'granted';
  home = openTestControls();
  await showScreens(home, screens);
});

describe('a new condition for sunsets on Fridays', () => {
  const before = page.getByRole('checkbox', { name: 'Before' });
  const after = page.getByRole('checkbox', { name: 'After' });

  beforeEach(async () => {
    navigate(ModalRoute.EDIT_CONDITION, { handleSubmitCondition });
    await userEvent.click(button('Sun'));
    await userEvent.click(button('Friday'));
    await userEvent.click(page.getByRole('checkbox', { name: 'Sunset' }));
  });

  it('can be saved once "before" or "after" is chosen', async () => {
    await expect.element(button('Save')).toBeDisabled();
    await userEvent.click(after);
    await expect.element(button('Save')).toBeEnabled();
  });

  it('is saved with the phone’s position', async () => {
    await userEvent.click(before);
    await userEvent.click(button('Save'));
    expectSavedAsBeforeSunsetInMunich();
  });

  it('is saved as "before" if the user first chooses "after" and then "before"', async () => {
    await userEvent.click(after);
    await userEvent.click(before);
    await userEvent.click(button('Save'));
    expectSavedAsBeforeSunsetInMunich();
  });

  function expectSavedAsBeforeSunsetInMunich() {
    const BEFORE = '-'; // In triggers, minutes follow: '-5' means five minutes before.
    const FRIDAY = 5;
    expect(handleSubmitCondition).toHaveBeenCalledExactlyOnceWith({
      name: 'Condition 1', // by default
      sun: { ...MUNICH, timeZone: expect.any(String), sunSet: { offset: BEFORE, dayOfWeek: [FRIDAY] } },
    });
  }
});

describe('when the user renames a trigger for sunrise,', () => {
  const sunRise = { offset: '+5', dayOfWeek: [1] };
  const inMadrid = { name: 'Dawn', sun: { ...MADRID, timeZone: 'UTC', sunRise } };
  const atDefaultPosition = { name: 'Dawn', sun: { ...DEFAULT_POSITION, timeZone: 'UTC', sunRise } };
  const renamedAndMovedToMunich = {
    name: 'Morning',
    sun: { ...MUNICH, timeZone: expect.any(String), sunRise },
  };

  it('the trigger keeps its position, even if the phone is somewhere else', async () => {
    openTrigger(inMadrid);
    await saveAs('Morning');
    expectSaved({ ...inMadrid, name: 'Morning' });
  });

  it('the phone’s position replaces the default position', async () => {
    openTrigger(atDefaultPosition);
    await saveAs('Morning');
    expectSaved(renamedAndMovedToMunich);
  });

  it('the default position stays if the app may not read the phone’s position', async () => {
    phone.permission = 'denied';
    openTrigger(atDefaultPosition);
    await saveAs('Morning');
    expectSaved({ ...atDefaultPosition, name: 'Morning' });
  });

  // This is how users move a trigger to the place where they are now.
  it('the phone’s position replaces any other after a switch to "Schedule" and back to "Sun"', async () => {
    openTrigger(inMadrid);
    await userEvent.click(button('Schedule'));
    await userEvent.click(button('Sun'));
    await saveAs('Morning');
    expectSaved(renamedAndMovedToMunich);
  });
});

function openTrigger(trigger: AutomationTrigger) {
  navigate(ModalRoute.EDIT_TRIGGER, { handleSubmitTrigger, trigger });
}

async function saveAs(name: string) {
  await userEvent.fill(page.getByLabelText('Name'), name);
  await userEvent.click(button('Save trigger'));
}

function expectSaved(trigger: AutomationTrigger) {
  expect(handleSubmitTrigger).toHaveBeenCalledExactlyOnceWith(trigger);
}
