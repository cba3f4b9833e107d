import { documents } from '#/platform/documents';

/**
 * Makes an id safe for use in a file name. Ids come from servers and other phones, and must not lead to another file.
 */
export const asFileName = (id: string): string => id.replace(/[^\w-]/g, '_');

/** Returns the path of a theme's downloaded background picture in the documents folder. */
export const getImagePath = (themeId: string): string => `background${asFileName(themeId)}.jpg`;

/** Returns the path of a downloaded nature sound, or the URL for playing it. */
export function getSoundPath(soundId: string, asUri = false): string {
  const path = `sound${asFileName(soundId)}.mp3`;
  return asUri ? documents.uri(path) : path;
}
