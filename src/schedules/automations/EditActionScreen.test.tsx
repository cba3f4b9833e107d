/*
 * Opens the action editor with a given action, swaps its devices and checks what is saved. The
 * devices differ in what they support, so each swap shows which settings survive. A test opens an
 * action, changes the selection or a setting, saves with the button, and then compares the state
 * that the submit handler received.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { chooseDevices, chooseWhite } from '#/control/testing/choose';
import { openTestControls } from '#/control/testing/openTestControls';
import { showScreens } from '#/control/testing/showScreens';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { ProductIds } from '#/core/productIds';
import type { AutomationAction, DeviceServiceState } from '#/devices/schedules/automation';
import { button } from '#/ui/testing/button';
import { EditActionScreen } from './EditActionScreen';

// An action of an automation says what its lamps do. It loses what they can't do when the user selects other lamps.

const devices = {
  'colour lamp': ProductIds.E27_RGB,
  'white lamp': ProductIds.E27,
  'vintage lamp': ProductIds.G95, // has no cold white
  'LED shield': ProductIds.VANTERI_BLACK_SHIELD, // has colours, but no white
  'air purifier': ProductIds.AIR_PUVRA,
};
/**
 * Limits the ids to the keys above, so a misspelt lamp in a test fails the type check.
 */
type DeviceId = keyof typeof devices;

/**
 * The part that any of these lamps keeps. The lamp tests add a colour, white or scene to it and
 * check whether that addition survives.
 */
const FADE_IN = { status: 'on', fade: { in: 300 } } as const;
const RED = { color: { red: 255, green: 0, blue: 0 } };
const WHITE = { temperature: 4000 }; // 4000 K
const COLD_WHITE = { temperature: 6500 };
const FIREPLACE_SCENE = { sceneId: 108 };

let home: ReturnType<typeof openTestControls>;
/** Passes the saved action to the form of the automation. */
const handleSubmitAction = vi.fn<(action: AutomationAction) => void>();

beforeEach(async () => {
  // Also forgets the last call, so a test can't read an action that an earlier one saved.
  handleSubmitAction.mockReset();
  home = openTestControls();
  // All devices exist in the store before a screen opens, because the tests later look them up
  // there by id.
  for (const [id, productId] of Object.entries(devices)) home.addDevice(id, {}, { productId });
  // The two selection screens are empty. Their routes must exist for the editor's buttons to open
  // them, but the tests make the choice with `chooseDevices` and `chooseWhite`.
  await showScreens(home, {
    Form: null,
    [ModalRoute.EDIT_ACTION]: <EditActionScreen />,
    [ModalRoute.SELECT_DEVICES]: null,
    [ModalRoute.SELECT_COLOR_TEMPERATURE]: null,
  });
});

it.each([
  ['the colour if the new lamp is white', { light: RED, newLamp: 'white lamp' }],
  ['a colourful scene if the new lamp is white', { light: FIREPLACE_SCENE, newLamp: 'white lamp' }],
  ['a cold white if the new lamp is a vintage lamp', { light: COLD_WHITE, newLamp: 'vintage lamp' }],
  ['the white if the new lamp is an LED shield', { light: WHITE, newLamp: 'LED shield' }],
] as const)('an action loses %s', async (_, { light, newLamp }) => {
  openAction(['colour lamp'], { ...FADE_IN, ...light });
  await selectDevice(newLamp);
  // The status and the fade must remain: only the setting that the new lamp lacks is dropped.
  expect(await saveAndGetState()).toEqual(FADE_IN);
});

it('an action loses the scene and the fade if an air purifier replaces the lamp', async () => {
  openAction(['colour lamp'], { ...FADE_IN, ...FIREPLACE_SCENE });
  await selectDevice('air purifier');
  // The fade goes too, unlike in the swaps between lamps above, and just the status is left.
  expect(await saveAndGetState()).toEqual({ status: 'on' });
});

describe('when the user selects a white lamp, and then the colour lamp again,', () => {
  it('the action has its colour again', async () => {
    openAction(['colour lamp'], { ...FADE_IN, ...RED });
    // Nothing is saved between the two selections, so the editor has to remember the colour while
    // the white lamp can't use it. Dropping it at the moment of the swap would fail this test.
    await selectDevice('white lamp');
    await selectDevice('colour lamp');
    expect(await saveAndGetState()).toEqual({ ...FADE_IN, ...RED });
  });

  it('the action keeps a white that the user has selected in between', async () => {
    openAction(['colour lamp'], { ...FADE_IN, ...RED });
    await selectDevice('white lamp');
    // The pattern fixes only the start of the button's name, so further text may follow it.
    await userEvent.click(button(/^White/));
    const presetFor4000Kelvin = 502;
    chooseWhite(presetFor4000Kelvin);
    await selectDevice('colour lamp');
    // The white has replaced the remembered red, so selecting the colour lamp again must not bring
    // the red back.
    expect(await saveAndGetState()).toEqual({ ...FADE_IN, ...WHITE });
  });
});

it('an action for a colour lamp and a white lamp keeps its colour', async () => {
  // One lamp that can show the colour is enough to keep it, even though the other is white.
  const action = openAction(['colour lamp', 'white lamp'], { ...FADE_IN, ...RED });
  await userEvent.click(button('Save action'));
  expect(handleSubmitAction).toHaveBeenCalledExactlyOnceWith(action);
});

it('the user can delete the colour of an action', async () => {
  openAction(['colour lamp', 'white lamp'], { ...FADE_IN, ...RED });
  await userEvent.click(button('delete Red'));
  // Waits until the deletion shows in the editor before the action is saved.
  await expect.element(button('delete Red')).not.toBeInTheDocument();
  expect(await saveAndGetState()).toEqual(FADE_IN);
});

/**
 * Returns the action it opened, so that a test can expect exactly the same one to be saved.
 */
function openAction(ids: DeviceId[], state: DeviceServiceState): AutomationAction {
  const entityInfo = ids.map((id) => ({ localDeviceId: id, productId: devices[id] }));
  const action = { name: 'Light', entityInfo, service: { deviceType: 'light', state } };
  navigate(ModalRoute.EDIT_ACTION, { action, handleSubmitAction });
  return action;
}

/** Selects one device in place of all that were selected before. */
async function selectDevice(id: DeviceId) {
  await userEvent.click(button(/^Devices/));
  // The lookup can't miss, since every `DeviceId` was added to the store before the test.
  chooseDevices([home.store.getState().devices[id]!]);
}

/** Saves the action, and returns what its devices will do. */
async function saveAndGetState() {
  await userEvent.click(button('Save action'));
  // If nothing was submitted, this gives undefined, and the comparison in the test fails instead
  // of this line throwing.
  return handleSubmitAction.mock.lastCall?.[0].service?.state;
}
