import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { ProductIds } from '#/core/productIds';
import type { AutomationAction, DeviceServiceState } from '#/devices/schedules/automation';
import { button, chooseOnOpenScreen, EmptyScreen, showScreens } from '#/effects/testing/showScreens';
import { EditActionScreen } from './EditActionScreen';

const screens = {
  Form: EmptyScreen,
  [ModalRoute.EDIT_ACTION]: EditActionScreen,
  [ModalRoute.SELECT_DEVICES]: EmptyScreen,
  [ModalRoute.SELECT_COLOR_TEMPERATURE]: EmptyScreen,
};

const RED = { color: { red: 255, green: 0, blue: 0 } };
const FIREPLACE = { sceneId: 108 };
const PRECISE_WHITE = { id: 502, kelvin: 4000 };

let home: ReturnType<typeof openTestControls>;
const handleSubmitAction = vi.fn<(action: AutomationAction) => void>();

beforeEach(async () => {
  handleSubmitAction.mockClear();
  home = openTestControls();
  home.addDevice('colour lamp', {}, { productId: ProductIds.E27_RGB });
  home.addDevice('white lamp', {}, { productId: ProductIds.E27 });
  await showScreens(home, screens);
});

describe('if another device replaces the colour lamp of an action', () => {
  it.each<[string, { productId: string; light: DeviceServiceState }]>([
    ['a white lamp does not take over its colour', { productId: ProductIds.E27, light: RED }],
    ['a white lamp does not take over its scene', { productId: ProductIds.E27, light: FIREPLACE }],
    [
      'a vintage lamp does not take over a cold white',
      { productId: ProductIds.G95, light: { temperature: 6500 } },
    ],
    [
      'an LED shield does not take over its white',
      { productId: ProductIds.VANTERI_BLACK_SHIELD, light: { temperature: 4000 } },
    ],
    ['an air purifier does not take over its scene', { productId: ProductIds.AIR_PUVRA, light: FIREPLACE }],
  ])('%s', async (_, { productId, light }) => {
    home.addDevice('replacement', {}, { productId });
    openAction(['colour lamp'], light);

    await chooseDevice('replacement');
    await userEvent.click(button('Save action'));

    expect(savedState()).toMatchObject({ status: 'on' });
    expect(savedState()).not.toMatchObject(light);
  });
});

describe('a red colour lamp that was replaced by a white lamp', () => {
  beforeEach(async () => {
    openAction(['colour lamp'], RED);
    await chooseDevice('white lamp');
  });

  it('is red again when it is chosen again', async () => {
    await chooseDevice('colour lamp');

    await expect.element(button('delete Red')).toBeVisible();
  });

  it('keeps the white that was chosen in the meantime', async () => {
    await userEvent.click(page.getByRole('button', { name: /^White/ }));
    chooseOnOpenScreen('handleSelectColorTemperature', PRECISE_WHITE.id);
    await chooseDevice('colour lamp');
    await userEvent.click(button('Save action'));

    expect(savedState()).toEqual({ status: 'on', temperature: PRECISE_WHITE.kelvin, fade: { in: 0 } });
  });
});

describe('the colour of an action for colour lamps and white lamps', () => {
  it('is kept if the action is saved without a change', async () => {
    const action = openAction(['colour lamp', 'white lamp'], RED);

    await userEvent.click(button('Save action'));

    expect(handleSubmitAction).toHaveBeenCalledExactlyOnceWith(action);
  });

  it('can be removed', async () => {
    openAction(['colour lamp', 'white lamp'], RED);

    await userEvent.click(button('delete Red'));

    await expect.element(button('delete Red')).not.toBeInTheDocument();
  });
});

/** Opens an action that switches these devices on with a certain light, and returns the action. */
function openAction(deviceIds: string[], light: DeviceServiceState): AutomationAction {
  const { devices } = home.store.getState();
  const action: AutomationAction = {
    name: 'Light',
    entityInfo: deviceIds.map((id) => ({ localDeviceId: id, productId: devices[id]!.productId })),
    service: { deviceType: 'light', state: { status: 'on', ...light, fade: { in: 0 } } },
  };
  navigate(ModalRoute.EDIT_ACTION, { action, handleSubmitAction });
  return action;
}

async function chooseDevice(id: string) {
  await userEvent.click(page.getByRole('button', { name: /^Devices/ }));
  chooseOnOpenScreen('handleSelectDevices', [home.store.getState().devices[id]]);
}

function savedState() {
  return handleSubmitAction.mock.lastCall?.[0].service?.state;
}
