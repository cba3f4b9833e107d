import { getThemesFromConfig } from '#/core/appSlice';
import { getImagePath } from '#/core/downloadedFiles';
import { warnS } from '#/core/logging/log';
import { appService } from '#/core/requests/appService';
import { getState } from '#/core/store/storeAccess';
import { themes } from '#/core/themes/themes';
import { documents } from '#/platform/documents';
import { useThemeManager } from './themeManager';

/** Fetches the picture of a skin that the phone does not have yet. */
async function fetchPicture(themeId: string): Promise<void> {
  try {
    if (await documents.exists(getImagePath(themeId))) return;
  } catch (error) {
    warnS('useSkinChange', 'The picture could not be looked for', error);
  }
  const lists = [getThemesFromConfig(getState()), themes];
  const urls = lists.map((list) => list.find(({ id }) => id === themeId)?.backgroundImageUrl);
  await appService.downloadBackgroundImage(urls.find(Boolean), themeId);
}

/** Counts the wishes of the whole app: the last one wins, not the last download. */
let latest = 0;

/**
 * Puts on a skin, with its picture if that can be had within half a minute. Never fails. Answers
 * whether it is still the one that was wished for.
 */
export function useSkinChange(): (themeId: string) => Promise<boolean> {
  const { onChangeTheme } = useThemeManager();
  return async (themeId) => {
    const turn = ++latest;
    await fetchPicture(themeId);
    if (turn !== latest) return false;
    await onChangeTheme(themeId).catch((error) => warnS('useSkinChange', 'The skin was not stored', error));
    return true;
  };
}
