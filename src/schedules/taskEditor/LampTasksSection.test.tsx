import { useReducer } from 'react';
import { describe, expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { chooseScene } from '#/control/testing/choose';
import { openTestControls } from '#/control/testing/openTestControls';
import { getOpenScreen, showScreens } from '#/control/testing/showScreens';
import { navigationRef } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { ProductIds } from '#/core/productIds';
import { button } from '#/ui/testing/button';
import { LampTasksSection } from './LampTasksSection';
import { generateLampInitialState, type LampTaskState, lampReducer } from './lampTaskState';
import { TaskEditLocation } from './taskEdit';
import { listControls, toggle } from './testing/formControls';

// When users edit a task or an automation, they choose what its lamps do.

const COLOUR_LAMP = ProductIds.E27_RGB;
const WHITE_LAMP = ProductIds.E27;
const LED_SHIELD = ProductIds.VANTERI_BLACK_SHIELD;

const DAYLIGHT_SCENE = 101; // one of the app's own scenes

describe('the form for lamps in a task of a routine or timer', () => {
  const editor = TaskEditLocation.EDIT_TASK;

  it('has a power, a brightness and a scene', async () => {
    await showFields({ editor });
    await expect.poll(listControls).toEqual(['Power switch', 'Brightness slider', 'Scene']);
  });

  it('shows that the chosen scene was removed', async () => {
    const removedScene = 999; // no scene has this id
    await showFields({ editor, values: { sceneId: removedScene } });
    await expect
      .poll(listControls)
      .toEqual(['Power switch', 'Brightness slider', 'Scene: not available', 'delete Scene']);
  });

  it('loses the chosen brightness and scene if lamps are switched off and on again', async () => {
    await showFields({ editor, values: { brightness: 7, sceneId: DAYLIGHT_SCENE } });
    const brightness = page.getByRole('slider');
    await expect.element(brightness).toHaveTextContent('7%');

    await userEvent.click(toggle('Power'));
    await expect.element(brightness).not.toBeInTheDocument();
    await userEvent.click(toggle('Power'));

    await expect.element(brightness).toHaveTextContent('50%'); // the default
    await expect.poll(listControls).toEqual(['Power switch', 'Brightness slider', 'Scene']);
  });
});

describe('the form for lamps in an action of an automation', () => {
  const editor = TaskEditLocation.AUTOMATION_EDIT_ACTION;

  it('has everything that a colour lamp can do', async () => {
    await showFields({ editor });
    await expect
      .poll(listControls)
      .toEqual(['Power switch', 'Fade in: 0 ms', 'Brightness switch', 'Color', 'White', 'Scene']);
  });

  it('only has a power and the time for fading out if the action switches lamps off', async () => {
    await showFields({ editor, values: { power: false, fadeOut: 2500 } });
    const twoAndAHalfSeconds = '2 s 50 cs'; // cs are hundredths of a second
    await expect.poll(listControls).toEqual(['Power switch', `Fade out: ${twoAndAHalfSeconds}`]);
  });
});

describe('the form for lamps in a trigger of an automation', () => {
  const editor = TaskEditLocation.AUTOMATION_EDIT_TRIGGER;

  it('no longer offers whites and scenes once a colour is chosen', async () => {
    const idOfRed = 300; // in the app's list of colours
    await showFields({ editor, values: { colorId: idOfRed } });
    await expect
      .poll(listControls)
      .toEqual(['Power switch', 'Brightness switch', 'Color: Red', 'delete Red']);
  });

  it('has a slider once the brightness is switched on', async () => {
    await showFields({ editor, values: { brightnessActive: true } });
    await expect
      .poll(listControls)
      .toEqual(['Power switch', 'Brightness switch', 'Brightness slider', 'Color', 'White', 'Scene']);
  });

  it.each([
    ['a colour lamp', { lamps: [COLOUR_LAMP], choices: ['Color', 'White', 'Scene'] }],
    [
      'a colour lamp and a white lamp, which has no colours',
      { lamps: [COLOUR_LAMP, WHITE_LAMP], choices: ['White', 'Scene'] },
    ],
    [
      'a colour lamp and an LED shield, which has no whites',
      { lamps: [COLOUR_LAMP, LED_SHIELD], choices: ['Color', 'Scene'] },
    ],
  ])('only offers what all selected lamps can show: %s', async (_, { lamps, choices }) => {
    await showFields({ editor, lamps });
    await expect.poll(listControls).toEqual(['Power switch', 'Brightness switch', ...choices]);
  });

  // The list of scenes is for white lamps if both parameters are false.
  it.each([
    [
      'colour lamps if only colour lamps are selected',
      { lamps: [COLOUR_LAMP], params: { isAllDevicesRgb: true, someDevicesLedShield: false } },
    ],
    [
      'white lamps if a white lamp is selected',
      { lamps: [COLOUR_LAMP, WHITE_LAMP], params: { isAllDevicesRgb: false, someDevicesLedShield: false } },
    ],
    [
      'LED shields if an LED shield is selected',
      { lamps: [COLOUR_LAMP, LED_SHIELD], params: { isAllDevicesRgb: false, someDevicesLedShield: true } },
    ],
  ])('opens the list of scenes for %s', async (_, { lamps, params }) => {
    await showFields({ editor, lamps });
    await userEvent.click(button('Scene'));
    expect(getOpenScreen()).toBe(ModalRoute.SELECT_SCENE);
    expect(navigationRef.getCurrentRoute()?.params).toMatchObject(params);
  });

  it('offers whites again when the chosen scene is cleared', async () => {
    await showFields({ editor });
    await userEvent.click(button('Scene'));
    chooseScene(DAYLIGHT_SCENE);
    await expect.element(button('White')).not.toBeInTheDocument();

    await userEvent.click(button('delete Daylight'));
    await expect.element(button('White')).toBeVisible();
  });
});

interface LampFieldsProps {
  editor: TaskEditLocation;
  /** The product ids of the selected lamps. By default, a colour lamp. */
  lamps?: string[];
  /** The values that differ from those of a new record. */
  values?: Partial<LampTaskState>;
}

/** The fields for some lamps with the newest firmware. */
function LampFields({ editor, lamps = [COLOUR_LAMP], values }: LampFieldsProps) {
  const newRecord = generateLampInitialState(editor, {}, [], []);
  const [state, dispatch] = useReducer(lampReducer, { ...newRecord, ...values });
  const selectedDevices = lamps.map((productId, index) => ({
    localDeviceId: `lamp ${index}`,
    productId,
    firmwareVersion: 'V9.9.9.999',
  }));
  return (
    <LampTasksSection
      title="Lamps"
      location={editor}
      state={state}
      dispatch={dispatch}
      entityState={{ selectedDevices, selectedRooms: [], selectedDeviceGroups: [] }}
    />
  );
}

async function showFields(props: LampFieldsProps) {
  const fields = <LampFields {...props} />;
  await showScreens(openTestControls(), {
    Form: fields,
    [ModalRoute.SELECT_SCENE]: null,
  });
}
