import { expect, it, vi } from 'vitest';
import { getImagePath, getSoundPath } from './downloadedFiles';

vi.mock('#/platform/documents', () => ({ documents: { uri: (path: string) => `/documents/${path}` } }));

it.each([
  ['13', 'sound13.mp3', 'background13.jpg'],
  ['spring_2-b', 'soundspring_2-b.mp3', 'backgroundspring_2-b.jpg'],
  ['/../../trace', 'sound_______trace.mp3', 'background_______trace.jpg'],
])('the files of "%s" are directly in the documents folder', (id, sound, picture) => {
  expect([getSoundPath(id), getImagePath(id)]).toEqual([sound, picture]);
  expect(getSoundPath(id, true)).toBe(`/documents/${sound}`);
});
