/*
 * Fills in the condition form in a browser and checks when it can be saved and what it submits.
 * Before each test, the form is opened for a new condition and completed up to sunset on Fridays,
 * so only the choice between "before" and "after" is left to the test. The mock
 * `handleSubmitCondition` takes the place of the screen that would receive the condition.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { button, EmptyScreen, showScreens } from '#/effects/testing/showScreens';
import { EditConditionScreen } from './EditConditionScreen';

// A condition says when an automation may run. The user creates one for sunsets on Fridays.

vi.mock('#/platform/location', async (load) => ({
  ...(await load<object>()),
  // Only these two functions are replaced, and the rest of the module stays real. With a fixed
  // permission and position, the coordinates in the expected conditions are known.
  getLocationPermission: async () => 'granted',
  getPosition: async () => ({ latitude: 48.1, longitude: 11.5 }),
}));

const before = page.getByRole('checkbox', { name: 'Before' });
const after = page.getByRole('checkbox', { name: 'After' });
const handleSubmitCondition = vi.fn();

beforeEach(async () => {
  // The mock is shared by the tests, and `toHaveBeenCalledExactlyOnceWith` would also count calls
  // from earlier ones.
  handleSubmitCondition.mockClear();
  await showScreens(openTestControls(), {
    Form: EmptyScreen,
    [ModalRoute.EDIT_CONDITION]: EditConditionScreen,
  });
  // Neither a condition nor a list of others is passed and no name is typed, which is why the
  // tests expect the name "Condition 1".
  navigate(ModalRoute.EDIT_CONDITION, { handleSubmitCondition });
  await userEvent.click(button('Sun'));
  await userEvent.click(button('Friday'));
  await userEvent.click(page.getByRole('checkbox', { name: 'Sunset' }));
});

it('the condition can be saved once "before" or "after" is chosen', async () => {
  await expect.element(button('Save')).toBeDisabled();
  await userEvent.click(after);
  await expect.element(button('Save')).toBeEnabled();
});

it('the condition is saved with the phone’s position', async () => {
  await userEvent.click(before);
  await userEvent.click(button('Save'));

  expect(handleSubmitCondition).toHaveBeenCalledExactlyOnceWith({
    name: 'Condition 1',
    sun: {
      latitude: 48.1,
      longitude: 11.5,
      timeZone: expect.any(String),
      sunSet: { offset: '-', dayOfWeek: [5] }, // before sunset on Fridays
    },
  });
});

it('the last choice counts if the user chooses "after" and then "before"', async () => {
  await userEvent.click(after);
  await userEvent.click(before);
  await userEvent.click(button('Save'));

  // The second choice replaces the first: a single offset is left, "-" for before, with no trace
  // of "after".
  const beforeSunset = { offset: '-', dayOfWeek: [5] };
  expect(handleSubmitCondition).toHaveBeenCalledExactlyOnceWith({
    name: 'Condition 1',
    sun: { latitude: 48.1, longitude: 11.5, timeZone: expect.any(String), sunSet: beforeSunset },
  });
});
