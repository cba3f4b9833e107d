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
  Form: EmptyScreen, // the screen from which the user opens an action
  [ModalRoute.EDIT_ACTION]: EditActionScreen,
  [ModalRoute.SELECT_DEVICES]: EmptyScreen, // `chooseDevices` replaces what the user does there
  [ModalRoute.SELECT_COLOR_TEMPERATURE]: EmptyScreen, // `chooseWhite` does the same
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

// The new device can't show the colour, shade of white or scene, so the action only switches it on.
describe('when the user replaces the colour lamp of an action', () => {
  const lampOn = { status: 'on', fade: { in: 0 } }; // actions for lamps always have a fade, even if it takes no time
  const purifierOn = { status: 'on' };

  it.each<[string, { productId: string; old: DeviceServiceState; saved: object }]>([
    [
      'with a white lamp, the action loses its colour',
      { productId: ProductIds.E27, old: RED, saved: lampOn },
    ],
    [
      'with a white lamp, the action loses a scene for colour lamps',
      { productId: ProductIds.E27, old: FIREPLACE_SCENE, saved: lampOn },
    ],
    [
      'with a vintage lamp, the action loses a shade of white that is too cold',
      { productId: ProductIds.G95, old: { temperature: 6500 }, saved: lampOn },
    ],
    [
      'with an LED shield, which has only colours, the action loses its shade of white',
      { productId: ProductIds.VANTERI_BLACK_SHIELD, old: { temperature: 4000 }, saved: lampOn },
    ],
    [
      'with an air purifier, the action loses its scene for lamps',
      { productId: ProductIds.AIR_PUVRA, old: FIREPLACE_SCENE, saved: purifierOn },
    ],
  ])('%s', async (_, { productId, old, saved }) => {
    home.addDevice('replacement', {}, { productId });
    openAction(['colour lamp'], old);

    await selectOnly('replacement');
    await userEvent.click(button('Save action'));

    expect(savedState()).toEqual(saved);
  });
});

it('an action is red again if the user selects a white lamp, and then the red lamp again', async () => {
  openAction(['colour lamp'], RED);

  await selectOnly('white lamp');
  await selectOnly('colour lamp');

  const chosenColour = button('delete Red'); // each chosen colour has a button that removes it
  await expect.element(chosenColour).toBeVisible();
});

it('a shade of white that the user chooses for a white lamp is kept for a colour lamp', async () => {
  openAction(['colour lamp'], RED);

  await selectOnly('white lamp');
  const neutralWhite = { id: 502, kelvin: 4000 }; // one of the app's shades of white
  await selectWhite(neutralWhite.id);
  await selectOnly('colour lamp');
  await userEvent.click(button('Save action'));

  expect(savedState()).toEqual({ status: 'on', temperature: neutralWhite.kelvin, fade: { in: 0 } });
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

    await userEvent.click(button('Save action'));
    expect(savedState()).toEqual({ status: 'on', fade: { in: 0 } });
  });
});

/** Opens an action that switches lamps on with a colour, white or scene. Returns the action. */
function openAction(deviceIds: string[], look: DeviceServiceState): AutomationAction {
  const { devices } = home.store.getState();
  const action: AutomationAction = {
    name: 'Light',
    entityInfo: deviceIds.map((id) => ({ localDeviceId: id, productId: devices[id]!.productId })),
    service: { deviceType: 'light', state: { status: 'on', ...look, fade: { in: 0 } } },
  };
  navigate(ModalRoute.EDIT_ACTION, { action, handleSubmitAction });
  return action;
}

/** Selects a device in place of all that were selected before. */
async function selectOnly(id: string) {
  await userEvent.click(page.getByRole('button', { name: /^Devices/ }));
  chooseDevices([home.store.getState().devices[id]!]);
}

/** Opens the list of the app's shades of white, and chooses one. */
async function selectWhite(id: number) {
  await userEvent.click(page.getByRole('button', { name: /^White/ }));
  chooseWhite(id);
}

function savedState() {
  return handleSubmitAction.mock.lastCall?.[0].service?.state;
}
