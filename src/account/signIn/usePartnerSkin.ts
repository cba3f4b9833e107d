/*
 * Makes sure that the skin's picture is on the phone, and then switches the theme. Both steps
 * catch their own failures and log a warning, so a login that waits for this goes on.
 */
import { getThemesFromConfig } from '#/core/appSlice';
import { getImagePath } from '#/core/downloadedFiles';
import { warnS } from '#/core/logging/log';
import { appService } from '#/core/requests/appService';
import { getState } from '#/core/store/storeAccess';
import { themes } from '#/core/themes/themes';
import { ThemeVariants } from '#/core/themes/themeVariants';
import { documents } from '#/platform/documents';
import { useThemeManager } from '#/ui/theme/themeManager';

const { VANTERI } = ThemeVariants;

const pictureIn = (list: typeof themes) => list.find(({ id }) => id === VANTERI)?.backgroundImageUrl;

/** Puts on the skin that the user has bought, with its picture if that can be had. Never fails. */
export function usePartnerSkin(): () => Promise<void> {
  const { onChangeTheme } = useThemeManager();
  return async () => {
    try {
      if (!(await documents.exists(getImagePath(VANTERI)))) {
        // The configuration's address comes first. The built-in list is used if that theme is
        // missing there or has an empty address.
        const url = pictureIn(getThemesFromConfig(getState())) || pictureIn(themes);
        await appService.downloadBackgroundImage(url, VANTERI);
      }
    } catch (error) {
      warnS('usePartnerSkin', 'The picture could not be looked for', error);
    }
    // Stands outside the try block, so that the skin changes even without its picture.
    await onChangeTheme(VANTERI).catch((error) => warnS('usePartnerSkin', 'The skin was not stored', error));
  };
}
