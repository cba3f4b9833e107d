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

describe('an action for lamps', () => {
  const editor = TaskEditLocation.AUTOMATION_EDIT_ACTION;

  it('has a power, a fade, a brightness, a colour, a white and a scene', async () => {
    await showLampFields({ editor, lamps: [COLOUR_LAMP] });
    await expect
      .poll(listControls)
      .toEqual(['Power switch', 'Fade in: 0 ms', 'Brightness switch', 'Color', 'White', 'Scene']);
  });

  it('has only a power and a fade if it switches lamps off', async () => {
    await showLampFields({ editor, lamps: [COLOUR_LAMP], values: { power: false, fadeOut: 2500 } });
    const twoAndAHalfSeconds = '2 s 50 cs'; // cs are hundredths of a second
    await expect.poll(listControls).toEqual(['Power switch', `Fade out: ${twoAndAHalfSeconds}`]);
  });
});

describe('a trigger for lamps', () => {
  const editor = TaskEditLocation.AUTOMATION_EDIT_TRIGGER;

  it('has neither a white nor a scene once a colour is chosen', async () => {
    const idOfRed = 300; // in the app's list of colours
    await showLampFields({ editor, lamps: [COLOUR_LAMP], values: { colorId: idOfRed } });
    await expect
      .poll(listControls)
      .toEqual(['Power switch', 'Brightness switch', 'Color: Red', 'delete Red']);
  });

  it('has a slider for the brightness once the brightness is switched on', async () => {
    await showLampFields({ editor, lamps: [COLOUR_LAMP], values: { brightnessActive: true } });
    await expect
      .poll(listControls)
      .toEqual(['Power switch', 'Brightness switch', 'Brightness slider', 'Color', 'White', 'Scene']);
  });

  // LED shields have only colours.
  it.each([
    ['a colour lamp', { lamps: [COLOUR_LAMP], choices: ['Color', 'White', 'Scene'] }],
    ['a colour lamp and a white lamp', { lamps: [COLOUR_LAMP, WHITE_LAMP], choices: ['White', 'Scene'] }],
    ['a colour lamp and an LED shield', { lamps: [COLOUR_LAMP, LED_SHIELD], choices: ['Color', 'Scene'] }],
  ])('has only the choices that suit all its lamps: %s', async (_, { lamps, choices }) => {
    await showLampFields({ editor, lamps });
    await expect.poll(listControls).toEqual(['Power switch', 'Brightness switch', ...choices]);
  });

  // The list of scenes has those for colour lamps only if it is opened with `isAllDevicesRgb`.
  it('offers scenes for colour lamps if it has only colour lamps', async () => {
    await showLampFields({ editor, lamps: [COLOUR_LAMP] });
    await userEvent.click(field('Scene'));
    expect(openScreen()).toBe(ModalRoute.SELECT_SCENE);
    expect(openScreenParams()).toMatchObject({ isAllDevicesRgb: true });
  });

  it('doesn’t offer scenes for colour lamps if it also has a white lamp', async () => {
    await showLampFields({ editor, lamps: [COLOUR_LAMP, WHITE_LAMP] });
    await userEvent.click(field('Scene'));
    expect(openScreen()).toBe(ModalRoute.SELECT_SCENE);
    expect(openScreenParams()).toMatchObject({ isAllDevicesRgb: false });
  });

  it('has no white until the chosen scene is cleared', async () => {
    await showLampFields({ editor, lamps: [COLOUR_LAMP] });
    await userEvent.click(field('Scene'));
    const daylightScene = 101; // one of the app's own scenes
    chooseScene(daylightScene);
    await expect.element(field('White')).not.toBeInTheDocument();

    await userEvent.click(field('delete Daylight'));
    await expect.element(field('White')).toBeVisible();
  });
});
