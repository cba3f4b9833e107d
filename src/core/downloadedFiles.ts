import { documents } from '#/platform/documents';

/** Ids come from servers and other phones: in a file's name they may not lead to another file. */
export const asFileName = (id: string): string => id.replace(/[^\w-]/g, '_');

/** Where the downloaded background picture of a theme lies in the documents folder. */
export const getImagePath = (themeId: string): string => `background${asFileName(themeId)}.jpg`;

/** Where a downloaded nature sound lies, or the address under which it can be played. */
export function getSoundPath(soundId: string, asUri = false): string {
  const path = `sound${asFileName(soundId)}.mp3`;
  return asUri ? documents.uri(path) : path;
}
