import { documents } from '#/platform/documents';

/** Where the downloaded background picture of a theme lies in the documents folder. */
export const getImagePath = (themeId: string): string => `background${themeId}.jpg`;

/** Where a downloaded nature sound lies, or the address under which it can be played. */
export function getSoundPath(soundId: string, asUri = false): string {
  const path = `sound${soundId}.mp3`;
  return asUri ? documents.uri(path) : path;
}
