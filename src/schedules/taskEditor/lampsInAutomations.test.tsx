import { describe, expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { ProductIds } from '#/core/productIds';
import { chooseScene } from '#/effects/testing/choose';
import { getOpenScenes } from '../testing/getOpenScenes';
import { listControls } from '../testing/listControls';
import { showLampFields } from '../testing/showLampFields';
import { TaskEditLocation } from './taskEdit';

const COLOUR_LAMP = ProductIds.E27_RGB;
const WHITE_LAMP = ProductIds.E27;
const LED_SHIELD = ProductIds.VANTERI_BLACK_SHIELD;

const field = (name: string) => page.getByRole('button', { name });

describe('the form of an action for lamps', () => {
  const editor = TaskEditLocation.AUTOMATION_EDIT_ACTION;

  it('has fields for everything that a colour lamp can do', async () => {
    await showLampFields({ editor, lamps: [COLOUR_LAMP] });
    await expect
      .poll(listControls)
      .toEqual(['Power switch', 'Fade in: 0 ms', 'Brightness switch', 'Color', 'White', 'Scene']);
  });

  it('only has a switch and the time for fading out if the action switches lamps off', async () => {
    await showLampFields({ editor, lamps: [COLOUR_LAMP], values: { power: false, fadeOut: 2500 } });
    const twoAndAHalfSeconds = '2 s 50 cs'; // cs are hundredths of a second
    await expect.poll(listControls).toEqual(['Power switch', `Fade out: ${twoAndAHalfSeconds}`]);
  });
});

describe('the form of a trigger for lamps', () => {
  const editor = TaskEditLocation.AUTOMATION_EDIT_TRIGGER;

  it('no longer offers whites and scenes once a colour is chosen', async () => {
    const idOfRed = 300; // in the app's list of colours
    await showLampFields({ editor, lamps: [COLOUR_LAMP], values: { colorId: idOfRed } });
    await expect
      .poll(listControls)
      .toEqual(['Power switch', 'Brightness switch', 'Color: Red', 'delete Red']);
  });

  it('has a slider once the brightness is switched on', async () => {
    await showLampFields({ editor, lamps: [COLOUR_LAMP], values: { brightnessActive: true } });
    await expect
      .poll(listControls)
      .toEqual(['Power switch', 'Brightness switch', 'Brightness slider', 'Color', 'White', 'Scene']);
  });

  // White lamps have no colours, and LED shields have no whites.
  it.each([
    ['a colour lamp', { lamps: [COLOUR_LAMP], choices: ['Color', 'White', 'Scene'] }],
    ['a colour lamp and a white lamp', { lamps: [COLOUR_LAMP, WHITE_LAMP], choices: ['White', 'Scene'] }],
    ['a colour lamp and an LED shield', { lamps: [COLOUR_LAMP, LED_SHIELD], choices: ['Color', 'Scene'] }],
  ])('only offers what all its lamps can show: %s', async (_, { lamps, choices }) => {
    await showLampFields({ editor, lamps });
    await expect.poll(listControls).toEqual(['Power switch', 'Brightness switch', ...choices]);
  });

  it.each([
    ['a colour lamp', { lamps: [COLOUR_LAMP], scenesWith: 'colours and whites' }],
    ['a colour lamp and a white lamp', { lamps: [COLOUR_LAMP, WHITE_LAMP], scenesWith: 'only whites' }],
    ['a colour lamp and an LED shield', { lamps: [COLOUR_LAMP, LED_SHIELD], scenesWith: 'only colours' }],
  ])('only offers scenes that all its lamps can show: %s', async (_, { lamps, scenesWith }) => {
    await showLampFields({ editor, lamps });
    await userEvent.click(field('Scene'));
    expect(getOpenScenes()).toBe(scenesWith);
  });

  it('offers whites again when the chosen scene is cleared', async () => {
    await showLampFields({ editor, lamps: [COLOUR_LAMP] });
    await userEvent.click(field('Scene'));
    const daylightScene = 101; // one of the app's own scenes
    chooseScene(daylightScene);
    await expect.element(field('White')).not.toBeInTheDocument();

    await userEvent.click(field('delete Daylight'));
    await expect.element(field('White')).toBeVisible();
  });
});
