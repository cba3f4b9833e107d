import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { appActions, getConfig } from '#/core/appSlice';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { ProductIds } from '#/core/productIds';
import type { AutomationTrigger } from '#/devices/schedules/automation';
import { button, EmptyScreen, showScreens } from '#/effects/testing/showScreens';
import { EditConditionScreen } from './EditConditionScreen';
import { EditTriggerScreen } from './EditTriggerScreen';

const MUNICH = { latitude: 48.1, longitude: 11.5 };
const MADRID = { latitude: 40.4, longitude: -3.7 };
const DEFAULT_POSITION = { latitude: 53, longitude: 10 };

const phone = vi.hoisted(() => ({ permission: 'granted' }));
vi.mock('#/platform/location', async (load) => ({
  ...(await load<object>()),
  getLocationPermission: async () => phone.permission,
  getPosition: async () => MUNICH,
}));

const screens = {
  Form: EmptyScreen,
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
  const FRIDAY = 5;

  beforeEach(async () => {
    navigate(ModalRoute.EDIT_CONDITION, { handleSubmitCondition });
    await userEvent.click(button('Sun'));
    await userEvent.click(button('Friday'));
    await userEvent.click(page.getByRole('checkbox', { name: 'Sunset' }));
  });

  it('can be saved only with "before" or "after"', async () => {
    await expect.element(button('Save')).toBeDisabled();

    await userEvent.click(page.getByRole('checkbox', { name: 'After' }));

    await expect.element(button('Save')).toBeEnabled();
  });

  it('is saved with the phone’s position, and with the last choice of "before" and "after"', async () => {
    await userEvent.click(page.getByRole('checkbox', { name: 'After' }));
    await userEvent.click(page.getByRole('checkbox', { name: 'Before' }));
    await userEvent.click(button('Save'));

    expect(handleSubmitCondition).toHaveBeenCalledExactlyOnceWith({
      name: 'Condition 1',
      sun: { ...MUNICH, timeZone: expect.any(String), sunSet: { offset: '-', dayOfWeek: [FRIDAY] } },
    });
  });
});

describe('a trigger for sunrise that is renamed', () => {
  const sunRise = { offset: '+5', dayOfWeek: [1] };

  it('keeps its position, even if the phone is somewhere else', async () => {
    openTrigger({ name: 'Dawn', sun: { ...MADRID, timeZone: 'UTC', sunRise } });
    await saveAs('Morning');

    expectSaved({ name: 'Morning', sun: { ...MADRID, timeZone: 'UTC', sunRise } });
  });

  it('gets the phone’s position if it still has the default one', async () => {
    openTrigger({ name: 'Dawn', sun: { ...DEFAULT_POSITION, timeZone: 'UTC', sunRise } });
    await saveAs('Morning');

    expectSaved({ name: 'Morning', sun: { ...MUNICH, timeZone: expect.any(String), sunRise } });
  });

  it('keeps the default position if the app may not read the phone’s', async () => {
    phone.permission = 'denied';
    openTrigger({ name: 'Dawn', sun: { ...DEFAULT_POSITION, timeZone: 'UTC', sunRise } });
    await saveAs('Morning');

    expectSaved({ name: 'Morning', sun: { ...DEFAULT_POSITION, timeZone: 'UTC', sunRise } });
  });

  it('gets the phone’s position if the user selects the sun again', async () => {
    openTrigger({ name: 'Dawn', sun: { ...MADRID, timeZone: 'UTC', sunRise } });
    await userEvent.click(button('Schedule'));
    await userEvent.click(button('Sun'));
    await saveAs('Morning');

    expectSaved({ name: 'Morning', sun: { ...MUNICH, timeZone: expect.any(String), sunRise } });
  });
});

describe('a trigger with a colour', () => {
  it('keeps the colour even if its preset arrives while the trigger is open', async () => {
    const device = {
      entityInfo: [{ localDeviceId: 'lamp', productId: ProductIds.E27_RGB }],
      service: {
        deviceType: 'light',
        state: { status: 'on' as const, color: { red: 1, green: 2, blue: 3 } },
      },
    };
    const preset = { id: 99, color: '#010203', label: { en: 'Ink', de: 'Tinte' } };
    home.addDevice('lamp', {});
    openTrigger({ name: 'Ink', device });
    await expect.element(page.getByText('Lamp as Trigger')).toBeVisible();

    const config = { ...getConfig(home.store.getState()), customColors: [preset] };
    home.store.dispatch(appActions.setConfig(config));
    await expect.element(page.getByText('Color')).toBeVisible();
    await userEvent.click(button('Save trigger'));

    expectSaved({ name: 'Ink', device });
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
