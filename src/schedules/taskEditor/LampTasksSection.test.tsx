import { describe, expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { ProductIds } from '#/core/productIds';
import { listControls } from '../testing/listControls';
import { showLampFields } from '../testing/showLampFields';
import { TaskEditLocation } from './taskEdit';

const COLOUR_LAMP = ProductIds.E27_RGB;

describe('in a task of a routine or timer, the fields for lamps', () => {
  const editor = TaskEditLocation.EDIT_TASK;

  it('are the power, the brightness and a scene', async () => {
    await showLampFields({ editor, lamps: [COLOUR_LAMP] });
    await expect.poll(listControls).toEqual(['Power switch', 'Brightness slider', 'Scene']);
  });

  it('show that the chosen scene was removed', async () => {
    const removedScene = 999; // no scene has this id
    await showLampFields({ editor, lamps: [COLOUR_LAMP], values: { sceneId: removedScene } });
    await expect
      .poll(listControls)
      .toEqual(['Power switch', 'Brightness slider', 'Scene: not available', 'delete Scene']);
  });

  it('lose the chosen brightness and scene if lamps are switched off and on again', async () => {
    const daylightScene = 101; // one of the app's own scenes
    await showLampFields({
      editor,
      lamps: [COLOUR_LAMP],
      values: { brightness: 7, sceneId: daylightScene },
    });
    const power = page.getByRole('switch', { name: 'Power', exact: true });
    const brightness = page.getByRole('slider');
    await expect.element(brightness).toHaveTextContent('7%');

    await userEvent.click(power);
    await expect.element(brightness).not.toBeInTheDocument();
    await userEvent.click(power);

    await expect.element(brightness).toHaveTextContent('50%'); // the default
    const deleteScene = page.getByRole('button', { name: /^delete / }); // only exists if a scene is chosen
    await expect.element(deleteScene).not.toBeInTheDocument();
  });
});
