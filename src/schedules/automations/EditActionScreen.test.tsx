import { beforeEach, describe, expect, it } from 'vitest';
import { type ActionEditor, openActionEditor } from './testing/openActionEditor';

// An action of an automation says what its lamps do. It loses what they can't do when the user selects other lamps.

const FADE_IN = { status: 'on', fade: { in: 300 } } as const;
const RED = { color: { red: 255, green: 0, blue: 0 } };
const WHITE = { temperature: 4000 }; // 4000 K
const COLD_WHITE = { temperature: 6500 };
const FIREPLACE_SCENE = { sceneId: 108 };

let editor: ActionEditor;

beforeEach(async () => {
  editor = await openActionEditor();
});

it.each([
  ['the colour if the new lamp is white', { light: RED, newLamp: 'white lamp' }],
  ['a colourful scene if the new lamp is white', { light: FIREPLACE_SCENE, newLamp: 'white lamp' }],
  ['a cold white if the new lamp is a vintage lamp', { light: COLD_WHITE, newLamp: 'vintage lamp' }],
  ['the white if the new lamp is an LED shield', { light: WHITE, newLamp: 'LED shield' }],
] as const)('an action loses %s', async (_, { light, newLamp }) => {
  editor.openAction(['colour lamp'], { ...FADE_IN, ...light });
  await editor.replaceDevicesBy(newLamp);
  expect(await editor.saveAndGetState()).toEqual(FADE_IN);
});

it('an action loses the scene and the fade if an air purifier replaces the lamp', async () => {
  editor.openAction(['colour lamp'], { status: 'on', fade: { in: 300 }, ...FIREPLACE_SCENE });
  await editor.replaceDevicesBy('air purifier');
  expect(await editor.saveAndGetState()).toEqual({ status: 'on' });
});

describe('when the user selects a white lamp, and then the colour lamp again,', () => {
  it('the action has its colour again', async () => {
    editor.openAction(['colour lamp'], { ...FADE_IN, ...RED });
    await editor.replaceDevicesBy('white lamp');
    await editor.replaceDevicesBy('colour lamp');
    expect(await editor.saveAndGetState()).toEqual({ ...FADE_IN, ...RED });
  });

  it('the action keeps a white that the user has selected in between', async () => {
    editor.openAction(['colour lamp'], { ...FADE_IN, ...RED });
    await editor.replaceDevicesBy('white lamp');
    await editor.selectWhite('4000 K');
    await editor.replaceDevicesBy('colour lamp');
    expect(await editor.saveAndGetState()).toEqual({ ...FADE_IN, ...WHITE });
  });
});

it('an action for a colour lamp and a white lamp keeps its colour', async () => {
  const action = editor.openAction(['colour lamp', 'white lamp'], { ...FADE_IN, ...RED });
  await editor.saveAndGetState();
  expect(editor.handleSubmitAction).toHaveBeenCalledExactlyOnceWith(action);
});

it('the user can delete the colour of an action', async () => {
  editor.openAction(['colour lamp', 'white lamp'], { ...FADE_IN, ...RED });
  await editor.deleteColor('Red');
  expect(await editor.saveAndGetState()).toEqual(FADE_IN);
});
