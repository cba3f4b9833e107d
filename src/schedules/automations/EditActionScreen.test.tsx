import { beforeEach, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { ProductIds } from '#/core/productIds';
import type { AutomationAction, DeviceServiceState } from '#/devices/schedules/automation';
import { chooseDevices, chooseWhite } from '#/effects/testing/choose';
import { button, EmptyScreen, showScreens } from '#/effects/testing/showScreens';
import { EditActionScreen } from './EditActionScreen';

// An action keeps a colour, a white or a scene only if its lamps can show it.

const ON = { status: 'on', fade: { in: 0 } } as const;
const RED = { color: { red: 255, green: 0, blue: 0 } };
const WHITE = { temperature: 4000 };
const COLD_WHITE = { temperature: 6500 };
const FIREPLACE_SCENE = { sceneId: 108 };

let home: ReturnType<typeof openTestControls>;
const handleSubmitAction = vi.fn<(action: AutomationAction) => void>();

beforeEach(async () => {
  handleSubmitAction.mockClear();
  home = openTestControls();
  home.addDevice('colour lamp', {}, { productId: ProductIds.E27_RGB });
  home.addDevice('white lamp', {}, { productId: ProductIds.E27 });
  await showScreens(home, {
    Form: EmptyScreen,
    [ModalRoute.EDIT_ACTION]: EditActionScreen,
    [ModalRoute.SELECT_DEVICES]: EmptyScreen, // `selectOnly` replaces what the user does there
    [ModalRoute.SELECT_COLOR_TEMPERATURE]: EmptyScreen, // `selectWhite` does the same
  });
});

it.each([
  ['a colour if its new lamp is white', { saved: RED, newLamp: ProductIds.E27 }],
  ['a colourful scene if its new lamp is white', { saved: FIREPLACE_SCENE, newLamp: ProductIds.E27 }],
  ['a cold white if its new lamp is a vintage lamp', { saved: COLD_WHITE, newLamp: ProductIds.G95 }],
  ['a white if its new lamp is an LED shield', { saved: WHITE, newLamp: ProductIds.VANTERI_BLACK_SHIELD }],
])('an action loses %s', async (_, { saved, newLamp }) => {
  home.addDevice('new lamp', {}, { productId: newLamp });
  openAction(['colour lamp'], { ...ON, ...saved });

  await selectOnly('new lamp');

  expect(await saveAction()).toEqual(ON);
});

it('an action loses the fade and scene of its lamp if an air purifier replaces the lamp', async () => {
  home.addDevice('purifier', {}, { productId: ProductIds.AIR_PUVRA });
  openAction(['colour lamp'], { status: 'on', fade: { in: 0 }, ...FIREPLACE_SCENE });

  await selectOnly('purifier');

  expect(await saveAction()).toEqual({ status: 'on' });
});

it('the colour comes back if the user selects the colour lamp again', async () => {
  openAction(['colour lamp'], { ...ON, ...RED });

  await selectOnly('white lamp');
  await selectOnly('colour lamp');

  await expect.element(button('delete Red')).toBeVisible();
});

it('a white that the user has chosen for a white lamp is kept for a colour lamp', async () => {
  openAction(['colour lamp'], { ...ON, ...RED });

  await selectOnly('white lamp');
  await selectWhite({ id: 502 }); // 4000 kelvin
  await selectOnly('colour lamp');

  expect(await saveAction()).toEqual({ ...ON, ...WHITE });
});

it('an action for a colour lamp and a white lamp keeps its colour', async () => {
  const action = openAction(['colour lamp', 'white lamp'], { ...ON, ...RED });
  await saveAction();
  expect(handleSubmitAction).toHaveBeenCalledExactlyOnceWith(action);
});

it('the colour of an action for a colour lamp and a white lamp can be removed', async () => {
  openAction(['colour lamp', 'white lamp'], { ...ON, ...RED });

  await userEvent.click(button('delete Red'));

  await expect.element(button('delete Red')).not.toBeInTheDocument();
  expect(await saveAction()).toEqual(ON);
});

function openAction(deviceIds: string[], state: DeviceServiceState): AutomationAction {
  const { devices } = home.store.getState();
  const action: AutomationAction = {
    name: 'Light',
    entityInfo: deviceIds.map((id) => ({ localDeviceId: id, productId: devices[id]!.productId })),
    service: { deviceType: 'light', state },
  };
  navigate(ModalRoute.EDIT_ACTION, { action, handleSubmitAction });
  return action;
}

/** Selects a device in place of all that were selected before. */
async function selectOnly(deviceId: string) {
  await userEvent.click(page.getByRole('button', { name: /^Devices/ }));
  chooseDevices([home.store.getState().devices[deviceId]!]);
}

async function selectWhite({ id }: { id: number }) {
  await userEvent.click(page.getByRole('button', { name: /^White/ }));
  chooseWhite(id);
}

/** Saves the action, and returns the state that its devices get. */
async function saveAction() {
  await userEvent.click(button('Save action'));
  return handleSubmitAction.mock.lastCall?.[0].service?.state;
}
