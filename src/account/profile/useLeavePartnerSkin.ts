import { useEffect } from 'react';
import { useSelector } from 'react-redux';
import { getAccountToken } from '#/core/account/accountSlice';
import { getThemesFromConfig } from '#/core/appSlice';
import { warnS } from '#/core/logging/log';
import { appService } from '#/core/requests/appService';
import { getState } from '#/core/store/storeAccess';
import { ThemeVariants } from '#/core/themes/themeVariants';
import { useThemeManager } from '#/ui/theme/themeManager';

const { TOVRA_DARK, TOVRA_LIGHT, VANTERI } = ThemeVariants;

/** The partner's skin goes with the account that has bought it, whichever way the user has left. */
export function useLeavePartnerSkin(): void {
  const { themeId, isDark, onChangeTheme } = useThemeManager();
  const isLoggedOut = useSelector(getAccountToken) === '';
  useEffect(() => {
    // A login puts the skin on before it stores the token, so only leaving counts, not the skin.
    if (!isLoggedOut || themeId !== VANTERI) return;
    const fallback = isDark ? TOVRA_DARK : TOVRA_LIGHT;
    const picture = getThemesFromConfig(getState()).find(({ id }) => id === fallback)?.backgroundImageUrl;
    appService
      .downloadBackgroundImage(picture, fallback)
      .then(() => onChangeTheme(fallback))
      .catch((error) => warnS('useLeavePartnerSkin', 'The skin was not stored', error));
  }, [isLoggedOut]);
}
