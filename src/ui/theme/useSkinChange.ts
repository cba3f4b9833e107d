import { getThemesFromConfig } from '#/core/appSlice';
import { getImagePath } from '#/core/downloadedFiles';
import { warnS } from '#/core/logging/log';
import { appService } from '#/core/requests/appService';
import { getState } from '#/core/store/storeAccess';
import { themes } from '#/core/themes/themes';
import { documents } from '#/platform/documents';
import { useThemeManager } from './themeManager';

/** Downloads the picture of a skin, unless the phone already has it. */
async function fetchPicture(themeId: string): Promise<void> {
  try {
    if (await documents.exists(getImagePath(themeId))) return;
  } catch (error) {
    warnS('useSkinChange', 'Could not check whether the picture exists', error);
  }
  const lists = [getThemesFromConfig(getState()), themes];
  const urls = lists.map((list) => list.find(({ id }) => id === themeId)?.backgroundImageUrl);
  await appService.downloadBackgroundImage(urls.find(Boolean), themeId);
}

/** Counts all requested skin changes in the app, so that the last request wins, and not the slowest download. */
let latestRequest = 0;

/**
 * Returns a function that applies a skin, after trying for up to 30 seconds to download its picture. The function never
 * rejects. It resolves to false if another skin was requested in the meantime.
 */
export function useSkinChange(): (themeId: string) => Promise<boolean> {
  const { onChangeTheme } = useThemeManager();
  return async (themeId) => {
    const request = ++latestRequest;
    await fetchPicture(themeId);
    if (request !== latestRequest) return false;
    await onChangeTheme(themeId).catch((error) => warnS('useSkinChange', 'The skin was not stored', error));
    return true;
  };
}
