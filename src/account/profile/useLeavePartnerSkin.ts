import { useEffect } from 'react';
import { useSelector } from 'react-redux';
import { getAccountToken } from '#/core/account/accountSlice';
import { ThemeVariants } from '#/core/themes/themeVariants';
import { useThemeManager } from '#/ui/theme/themeManager';
import { useSkinChange } from '#/ui/theme/useSkinChange';

const { TOVRA_DARK, TOVRA_LIGHT, VANTERI } = ThemeVariants;

/** The partner's skin goes with the account that has bought it, whichever way the user has left. */
export function useLeavePartnerSkin(): void {
  const { themeId, isDark } = useThemeManager();
  const changeSkin = useSkinChange();
  const isLoggedOut = useSelector(getAccountToken) === '';
  useEffect(() => {
    // A login puts the skin on before it stores the token, so only leaving counts, not the skin.
    if (isLoggedOut && themeId === VANTERI) void changeSkin(isDark ? TOVRA_DARK : TOVRA_LIGHT);
  }, [isLoggedOut]);
}
