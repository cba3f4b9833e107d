import { beforeEach, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { button, EmptyScreen, showScreens } from '#/effects/testing/showScreens';
import { EditTriggerScreen } from './EditTriggerScreen';

// A trigger for sunrise contains a place. In these tests, the phone is in Munich.

const MUNICH = { latitude: 48.1, longitude: 11.5, timeZone: expect.any(String) };
const MADRID = { latitude: 40.4, longitude: -3.7, timeZone: 'Europe/Madrid' };
/** Is saved if the app doesn't know where the phone is. */
const DEFAULT_PLACE = { latitude: 53, longitude: 10, timeZone: 'UTC' };

const sunRise = { offset: '+5', dayOfWeek: [1] };

const phone = vi.hoisted(() => ({ permission: 'granted' }));
vi.mock('#/platform/location', async (load) => ({
  ...(await load<object>()),
  getLocationPermission: async () => phone.permission,
  getPosition: async () => ({ latitude: 48.1, longitude: 11.5 }),
}));

const handleSubmitTrigger = vi.fn();

beforeEach(async () => {
  handleSubmitTrigger.mockClear();
  phone.permission = 'granted';
  await showScreens(openTestControls(), { Form: EmptyScreen, [ModalRoute.EDIT_TRIGGER]: EditTriggerScreen });
});

function openTrigger(place: typeof MADRID) {
  const trigger = { name: 'Dawn', sun: { ...place, sunRise } };
  navigate(ModalRoute.EDIT_TRIGGER, { handleSubmitTrigger, trigger });
}

it('a trigger keeps its place, even if the phone is somewhere else', async () => {
  openTrigger(MADRID);
  await saveAs('Morning');
  expectSaved({ name: 'Morning', sun: { ...MADRID, sunRise } });
});

it('the phone’s place replaces the default place', async () => {
  openTrigger(DEFAULT_PLACE);
  await saveAs('Morning');
  expectSaved({ name: 'Morning', sun: { ...MUNICH, sunRise } });
});

it('the default place stays if the app may not read the phone’s position', async () => {
  phone.permission = 'denied';
  openTrigger(DEFAULT_PLACE);
  await saveAs('Morning');
  expectSaved({ name: 'Morning', sun: { ...DEFAULT_PLACE, sunRise } });
});

// This is how users move a trigger to the place where they are now.
it('the phone’s place replaces any other if the user selects "Sun" again', async () => {
  openTrigger(MADRID);
  await userEvent.click(button('Schedule'));
  await userEvent.click(button('Sun'));
  await saveAs('Morning');
  expectSaved({ name: 'Morning', sun: { ...MUNICH, sunRise } });
});

async function saveAs(name: string) {
  await userEvent.fill(page.getByLabelText('Name'), name);
  await userEvent.click(button('Save trigger'));
}

function expectSaved(trigger: object) {
  expect(handleSubmitTrigger).toHaveBeenCalledExactlyOnceWith(trigger);
}
