import { describe, expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { ModalRoute } from '#/core/navigation/routes';
import { ProductIds } from '#/core/productIds';
import { chooseScene } from '#/effects/testing/choose';
import { openScreen, openScreenParams } from '#/effects/testing/showScreens';
import { listControls } from '../testing/listControls';
import { showLampFields } from '../testing/showLampFields';
import { TaskEditLocation } from './taskEdit';

const COLOUR_LAMP = ProductIds.E27_RGB;
const WHITE_LAMP = ProductIds.E27;
const LED_SHIELD = ProductIds.VANTERI_BLACK_SHIELD;

const field = (name: string) => page.getByRole('button', { name });

// In automations, the slider for the brightness only appears once a switch called "Brightness" is on.
describe('in an action of an automation, the fields for lamps', () => {
  const editor = TaskEditLocation.AUTOMATION_EDIT_ACTION;

  it('are the power, a fade, the brightness, a colour, a shade of white and a scene', async () => {
    await showLampFields({ editor, lamps: [COLOUR_LAMP] });
    await expect
      .poll(listControls)
      .toEqual(['Power', 'Fade in: 0 ms', 'Brightness', 'Color', 'White', 'Scene']);
  });

  it('are only the power and the fade if lamps are switched off', async () => {
    await showLampFields({ editor, lamps: [COLOUR_LAMP], values: { power: false, fadeOut: 2500 } });
    const twoAndAHalfSeconds = '2 s 50 cs'; // cs are hundredths of a second
    await expect.poll(listControls).toEqual(['Power', `Fade out: ${twoAndAHalfSeconds}`]);
  });
});

describe('in a trigger of an automation, the fields for lamps', () => {
  const editor = TaskEditLocation.AUTOMATION_EDIT_TRIGGER;

  it('have neither a shade of white nor a scene if a colour is chosen', async () => {
    const idOfRed = 300; // in the app's list of colours
    await showLampFields({ editor, lamps: [COLOUR_LAMP], values: { colorId: idOfRed } });
    await expect.poll(listControls).toEqual(['Power', 'Brightness', 'Color: Red', 'delete Red']);
  });

  it('have a slider for the brightness once "Brightness" is switched on', async () => {
    await showLampFields({ editor, lamps: [COLOUR_LAMP], values: { brightnessActive: true } });
    await expect
      .poll(listControls)
      .toEqual(['Power', 'Brightness', 'Brightness slider', 'Color', 'White', 'Scene']);
  });

  it('have no colour if a white lamp is selected as well', async () => {
    await showLampFields({ editor, lamps: [COLOUR_LAMP, WHITE_LAMP] });
    await expect.poll(listControls).toEqual(['Power', 'Brightness', 'White', 'Scene']);
  });

  it('have no shade of white if an LED shield, which has only colours, is selected as well', async () => {
    await showLampFields({ editor, lamps: [COLOUR_LAMP, LED_SHIELD] });
    await expect.poll(listControls).toEqual(['Power', 'Brightness', 'Color', 'Scene']);
  });

  // The list of scenes has those for colour lamps only if it is opened with `isAllDevicesRgb`.
  it('offer the scenes for colour lamps if only colour lamps are selected', async () => {
    await showLampFields({ editor, lamps: [COLOUR_LAMP] });
    await userEvent.click(field('Scene'));
    expect(openScreen()).toBe(ModalRoute.SELECT_SCENE);
    expect(openScreenParams()).toMatchObject({ isAllDevicesRgb: true });
  });

  it('don’t offer the scenes for colour lamps if a white lamp is selected as well', async () => {
    await showLampFields({ editor, lamps: [COLOUR_LAMP, WHITE_LAMP] });
    await userEvent.click(field('Scene'));
    expect(openScreen()).toBe(ModalRoute.SELECT_SCENE);
    expect(openScreenParams()).toMatchObject({ isAllDevicesRgb: false });
  });

  it('have no shade of white until the chosen scene is cleared', async () => {
    await showLampFields({ editor, lamps: [COLOUR_LAMP] });
    await userEvent.click(field('Scene'));
    const daylightScene = 101; // one of the app's own scenes
    chooseScene(daylightScene);
    await expect.element(field('White')).not.toBeInTheDocument();

    await userEvent.click(field('delete Daylight'));
    await expect.element(field('White')).toBeVisible();
  });
});
