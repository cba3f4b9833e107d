import { expect, it, vi } from 'vitest';
import { getImagePath, getSoundPath } from './downloadedFiles';

vi.mock('#/platform/documents', () => ({ documents: { uri: (path: string) => `/documents/${path}` } }));

it.each([
  { id: '13', sound: 'sound13.mp3', picture: 'background13.jpg' },
  { id: 'spring_2-b', sound: 'soundspring_2-b.mp3', picture: 'backgroundspring_2-b.jpg' },
  // An id from a server must not lead to another folder, so "_" replaces each unsafe character.
  { id: '../trace', sound: 'sound___trace.mp3', picture: 'background___trace.jpg' },
])('the files for the id $id are directly in the documents folder', ({ id, sound, picture }) => {
  const asUrl = true; // for the player
  expect({
    sound: getSoundPath(id),
    soundUrl: getSoundPath(id, asUrl),
    picture: getImagePath(id),
  }).toEqual({ sound, soundUrl: `/documents/${sound}`, picture });
});
