import { useReducer } from 'react';
import { beforeEach, describe, expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { ModalRoute } from '#/core/navigation/routes';
import { ProductIds } from '#/core/productIds';
import { chooseScene } from '#/effects/testing/choose';
import { EmptyScreen, openScreen, openScreenParams, showScreens } from '#/effects/testing/showScreens';
import { listControls } from '../testing/listControls';
import { LampTasksSection } from './LampTasksSection';
import { generateLampInitialState, type LampTaskState, lampReducer } from './lampTaskState';
import { TaskEditLocation } from './taskEdit';

const COLOUR_LAMP = ProductIds.E27_RGB;
const WHITE_LAMP = ProductIds.E27;
const LED_SHIELD = ProductIds.VANTERI_BLACK_SHIELD;

const DAYLIGHT_SCENE = 101; // one of the app's own scenes

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
});

const field = (name: string) => page.getByRole('button', { name });
/** The button that clears the chosen scene. It only exists if there is one. */
const deleteScene = field('delete');

describe('in a task, the fields for lamps', () => {
  const editor = TaskEditLocation.EDIT_TASK;

  it('are the power, the brightness and a scene', async () => {
    await showFields({ editor, lamps: [COLOUR_LAMP] });
    await expect.poll(listControls).toEqual(['Power', 'Brightness slider', 'Scene']);
  });

  it('show that the chosen scene was removed', async () => {
    const removedScene = 999; // no scene has this id
    await showFields({ editor, lamps: [COLOUR_LAMP], values: { sceneId: removedScene } });
    await expect
      .poll(listControls)
      .toEqual(['Power', 'Brightness slider', 'Scene: not available', 'delete Scene']);
  });

  it('lose the chosen brightness and scene if lamps are switched off and on again', async () => {
    await showFields({
      editor,
      lamps: [COLOUR_LAMP],
      values: { brightness: 7, sceneId: DAYLIGHT_SCENE },
    });
    const power = page.getByRole('switch', { name: 'Power', exact: true });
    const brightness = page.getByRole('slider');
    await expect.element(brightness).toHaveTextContent('7%');

    await userEvent.click(power);
    await expect.element(brightness).not.toBeInTheDocument();
    await userEvent.click(power);

    await expect.element(brightness).toHaveTextContent('50%'); // the default
    await expect.element(deleteScene).not.toBeInTheDocument();
  });
});

// In automations, a switch called "Brightness" decides whether there is a slider for it.
describe('in an action of an automation, the fields for lamps', () => {
  const editor = TaskEditLocation.AUTOMATION_EDIT_ACTION;

  it('are the power, a fade, the brightness, a colour, a white and a scene', async () => {
    await showFields({ editor, lamps: [COLOUR_LAMP] });
    await expect
      .poll(listControls)
      .toEqual(['Power', 'Fade in: 0 ms', 'Brightness', 'Color', 'White', 'Scene']);
  });

  it('are only the power and the fade if lamps are switched off', async () => {
    await showFields({ editor, lamps: [COLOUR_LAMP], values: { power: false, fadeOut: 2500 } });
    const twoAndAHalfSeconds = '2 s 50 cs'; // cs are hundredths of a second
    await expect.poll(listControls).toEqual(['Power', `Fade out: ${twoAndAHalfSeconds}`]);
  });
});

describe('in a trigger of an automation, the fields for lamps', () => {
  const editor = TaskEditLocation.AUTOMATION_EDIT_TRIGGER;

  it('have neither a white nor a scene if a colour is chosen', async () => {
    const red = 300;
    await showFields({ editor, lamps: [COLOUR_LAMP], values: { colorId: red } });
    await expect.poll(listControls).toEqual(['Power', 'Brightness', 'Color: Red', 'delete Red']);
  });

  it('have a slider for the brightness once that is switched on', async () => {
    await showFields({ editor, lamps: [COLOUR_LAMP], values: { brightnessActive: true } });
    await expect
      .poll(listControls)
      .toEqual(['Power', 'Brightness', 'Brightness slider', 'Color', 'White', 'Scene']);
  });

  it('have no colour if a white lamp is selected as well', async () => {
    await showFields({ editor, lamps: [COLOUR_LAMP, WHITE_LAMP] });
    await expect.poll(listControls).toEqual(['Power', 'Brightness', 'White', 'Scene']);
  });

  it('have no white if an LED shield is selected as well', async () => {
    await showFields({ editor, lamps: [COLOUR_LAMP, LED_SHIELD] });
    await expect.poll(listControls).toEqual(['Power', 'Brightness', 'Color', 'Scene']);
  });

  it('offer the scenes for colour lamps if all selected lamps are colour lamps', async () => {
    await showFields({ editor, lamps: [COLOUR_LAMP] });
    await userEvent.click(field('Scene'));
    expect(openScreen()).toBe(ModalRoute.SELECT_SCENE);
    expect(openScreenParams()).toMatchObject({ isAllDevicesRgb: true });
  });

  it('have no white until the chosen scene is cleared', async () => {
    await showFields({ editor, lamps: [COLOUR_LAMP] });
    await userEvent.click(field('Scene'));
    chooseScene(DAYLIGHT_SCENE);
    await expect.element(field('White')).not.toBeInTheDocument();

    await userEvent.click(deleteScene);
    await expect.element(field('White')).toBeVisible();
  });
});

interface ShownFields {
  editor: TaskEditLocation;
  /** The product ids of the selected lamps. */
  lamps: string[];
  /** The values that differ from those of a new record. */
  values?: Partial<LampTaskState>;
}

/** What `LampFields` shows. Tests can't pass props to it, because the navigation renders it as a screen. */
let shown: ShownFields;

/** Shows an editor's fields for some lamps with the newest firmware. */
async function showFields(fields: ShownFields) {
  shown = fields;
  const firmwareVersion = 'V9.9.9.999';
  for (const productId of fields.lamps) home.addDevice(productId, {}, { productId, firmwareVersion });
  await showScreens(home, { Form: LampFields, [ModalRoute.SELECT_SCENE]: EmptyScreen });
}

function LampFields() {
  const { editor, values } = shown;
  const [state, dispatch] = useReducer(lampReducer, {
    ...generateLampInitialState(editor, {}, [], []),
    ...values,
  });
  const selectedDevices = Object.values(home.store.getState().devices);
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
