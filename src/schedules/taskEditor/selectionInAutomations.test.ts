import { expect, it } from 'vitest';
import { getSelectionInAutomation } from '../testing/selectionEditors';

// Automations only store devices. When a user opens one, the app also selects each room whose devices it all contains.

it('a room is selected if all its devices are in the automation', () => {
  const selection = getSelectionInAutomation({
    rooms: { lounge: ['desk lamp', 'floor lamp'], 'empty room': [] },
    devices: ['floor lamp', 'desk lamp'],
  });
  expect(selection).toEqual({ devices: ['floor lamp', 'desk lamp'], rooms: ['lounge'] });
});

it('a room isn’t selected if its vacuum is missing from the automation', () => {
  const selection = getSelectionInAutomation({
    rooms: { hall: ['desk lamp', 'vacuum'] },
    devices: ['desk lamp'],
  });
  expect(selection).toEqual({ devices: ['desk lamp'], rooms: [] });
});

it('a removed device isn’t selected, but listed separately', () => {
  const selection = getSelectionInAutomation({ devices: ['desk lamp', 'removed lamp'] });
  expect(selection).toEqual({ devices: ['desk lamp'], rooms: [], unknownDevices: ['removed lamp'] });
});
