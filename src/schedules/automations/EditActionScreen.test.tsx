import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { ProductIds } from '#/core/productIds';
import type { AutomationAction, DeviceServiceState } from '#/devices/schedules/automation';
import { chooseDevices, chooseWhite } from '#/effects/testing/choose';
import { button, EmptyScreen, showScreens } from '#/effects/testing/showScreens';
import { EditActionScreen } from './EditActionScreen';

const screens = {
  Form: EmptyScreen,
  [ModalRoute.EDIT_ACTION]: EditActionScreen,
  // The tests choose devices and whites without drawing the lists of these two screens.
  [ModalRoute.SELECT_DEVICES]: EmptyScreen,
  [ModalRoute.SELECT_COLOR_TEMPERATURE]: EmptyScreen,
};

const RED = { color: { red: 255, green: 0, blue: 0 } };
const FIREPLACE_SCENE = { sceneId: 108 };

let home: ReturnType<typeof openTestControls>;
const handleSubmitAction = vi.fn<(action: AutomationAction) => void>();

beforeEach(async () => {
  handleSubmitAction.mockClear();
  home = openTestControls();
  home.addDevice('colour lamp', {}, { productId: ProductIds.E27_RGB });
  home.addDevice('white lamp', {}, { productId: ProductIds.E27 });
  await showScreens(home, screens);
});

// For example, an action makes a colour lamp red. If the user chooses a white lamp instead, the action only switches that
// lamp on.
describe('if the user replaces the colour lamp of an action,', () => {
  const lampOn = { status: 'on', fade: { in: 0 } };
  const purifierOn = { status: 'on' }; // actions for purifiers have no fade

  it.each<[string, { productId: string; light: DeviceServiceState; saved: object }]>([
    [
      'a white lamp doesn’t get the old lamp’s colour',
      { productId: ProductIds.E27, light: RED, saved: lampOn },
    ],
    [
      'a white lamp doesn’t get the old lamp’s scene for colour lamps',
      { productId: ProductIds.E27, light: FIREPLACE_SCENE, saved: lampOn },
    ],
    [
      'a vintage lamp doesn’t get a white that is too cold for it',
      { productId: ProductIds.G95, light: { temperature: 6500 }, saved: lampOn },
    ],
    [
      'an LED shield, which has only colours, doesn’t get a white',
      { productId: ProductIds.VANTERI_BLACK_SHIELD, light: { temperature: 4000 }, saved: lampOn },
    ],
    [
      'an air purifier doesn’t get a scene for lamps',
      { productId: ProductIds.AIR_PUVRA, light: FIREPLACE_SCENE, saved: purifierOn },
    ],
  ])('%s', async (_, { productId, light, saved }) => {
    home.addDevice('replacement', {}, { productId });
    openAction(['colour lamp'], light);

    await selectDevice('replacement');
    await userEvent.click(button('Save action'));

    expect(savedState()).toEqual(saved);
  });
});

// The user opens an action for a red lamp, selects a white lamp instead, and then the first lamp again.
describe('a red lamp that the user replaces by a white lamp and then selects again', () => {
  beforeEach(async () => {
    openAction(['colour lamp'], RED);
    await selectDevice('white lamp');
  });

  it('is still red', async () => {
    await selectDevice('colour lamp');
    const chosenColour = button('delete Red'); // each chosen colour has a button that removes it
    await expect.element(chosenColour).toBeVisible();
  });

  it('is white if the user has chosen a white for the white lamp', async () => {
    const whiteField = page.getByRole('button', { name: /^White/ });
    await userEvent.click(whiteField);
    const preciseWhite = { id: 502, kelvin: 4000 }; // one of the app's whites
    chooseWhite(preciseWhite.id);
    await selectDevice('colour lamp');
    await userEvent.click(button('Save action'));

    expect(savedState()).toEqual({ status: 'on', temperature: preciseWhite.kelvin, fade: { in: 0 } });
  });
});

describe('the colour of an action for colour lamps and white lamps', () => {
  it('is kept if the user saves the action without a change', async () => {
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

/** Opens an action that switches devices on with a certain light, and returns the action. */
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

async function selectDevice(id: string) {
  await userEvent.click(page.getByRole('button', { name: /^Devices/ }));
  chooseDevices([home.store.getState().devices[id]!]);
}

function savedState() {
  return handleSubmitAction.mock.lastCall?.[0].service?.state;
}
