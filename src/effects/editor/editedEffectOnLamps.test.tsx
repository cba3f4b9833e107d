import { beforeEach, describe, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { scenes } from '#/devices/effects/effectsSlice';
import { button } from '../testing/showScreens';
import { type EditorHome, openEditorHome } from './testing/openEditorHome';

// Users open an effect on the screen of a lamp. After a change, this lamp plays the effect at once.

vi.mock('#/communication/cloud/api/ApiProvider', () => import('../testing/effectsCloud'));

const romantic = scenes.find(({ label }) => label === 'Romantic')!;
const fireplace = scenes.find(({ label }) => label === 'Fireplace')!;

let home: EditorHome;

beforeEach(async () => {
  home = await openEditorHome();
});

it('a lamp plays the effect that the user saves on its screen, even if it played nothing before', async () => {
  home.addLamp('lamp');
  await home.openEffect(romantic, { lamp: 'lamp' });
  await home.save();
  expect(home.takeCommands()).toEqual(['lamp plays Romantic']);
});

describe('if two lamps play an effect, and the user opens it on the screen of the first lamp,', () => {
  const playing = { status: 'on', mode: 'cmd', active_scene: String(romantic.id) };

  beforeEach(async () => {
    home.addLamp('first lamp', playing);
    home.addLamp('second lamp', { ...playing, active_scene: romantic.id }); // some lamps report a number
    home.addLamp('lamp that shows a colour', { ...playing, mode: 'rgb' });
    home.addLamp('lamp that is off', { ...playing, status: 'off' });
    home.addLamp('lamp with another effect', { ...playing, active_scene: String(fireplace.id) });
    await home.openEffect(romantic, { lamp: 'first lamp' });
  });

  it('a new name is only sent to the first lamp', async () => {
    await userEvent.fill(home.nameField, 'Date');
    await home.save();
    expect(home.takeCommands()).toEqual(['first lamp plays Date']);
  });

  it('new steps are sent to both lamps', async () => {
    await home.addStep();
    await home.save();
    expect(home.takeCommands()).toEqual(['first lamp plays Romantic', 'second lamp plays Romantic']);
  });

  it('new steps aren’t sent if the cloud refuses them', async () => {
    await home.addStep();
    await home.saveAndGetRefused();
    expect(home.takeCommands()).toEqual([]);
  });

  it('new steps are only sent after a second attempt if the cloud’s first response is lost', async () => {
    await home.addStep();
    await home.saveAndLoseResponse();
    expect(home.takeCommands()).toEqual([]);

    await home.save();
    expect(home.takeCommands()).toEqual(['first lamp plays Romantic', 'second lamp plays Romantic']);
  });

  it('both lamps no longer show the effect as active when the user removes it', async () => {
    await button('Remove effect').click();
    await button('Yes').click();
    await home.untilClosed();
    expect(home.takeCommands()).toEqual([
      'first lamp has no active effect',
      'second lamp has no active effect',
    ]);
  });
});
