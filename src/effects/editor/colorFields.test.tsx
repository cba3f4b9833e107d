import { beforeEach, expect, it, vi } from 'vitest';
import { type EditorHome, openEditorHome } from './testing/openEditorHome';

// Users can type the colour of an effect as a hex colour, or as its red, green and blue from 0 to 255.

vi.mock('#/communication/cloud/api/ApiProvider', () => import('../testing/effectsCloud'));

let home: EditorHome;

beforeEach(async () => {
  home = await openEditorHome();
  await home.openNewEffect('colour lamps');
  await home.openStep();
  await home.typeColor('HEX', 'FF8800');
  await expect.poll(home.getColor).toEqual({ red: 255, green: 136, blue: 0 });
});

it.each([
  ['a short hex colour works', { field: 'HEX', typed: '08F', color: { red: 0, green: 136, blue: 255 } }],
  [
    '"#" and spaces are ignored',
    { field: 'HEX', typed: '#ff8000 ', color: { red: 255, green: 128, blue: 0 } },
  ],
  ['commas are ignored', { field: 'red', typed: '12,', color: { red: 12, green: 136, blue: 0 } }],
  ['an empty field means 0', { field: 'green', typed: '', color: { red: 255, green: 0, blue: 0 } }],
  ['300 means 255', { field: 'blue', typed: '300', color: { red: 255, green: 136, blue: 255 } }],
])('%s', async (_, { field, typed, color }) => {
  await home.typeColor(field, typed);
  await expect.poll(home.getColor).toEqual(color);
});
