import { useEffect } from 'react';
import { useSelector } from 'react-redux';
import { getAccountToken, getLoading } from '#/core/account/accountSlice';
import { ThemeVariants } from '#/core/themes/themeVariants';
import { useThemeManager } from '#/ui/theme/themeManager';
import { useSkinChange } from '#/ui/theme/useSkinChange';

const { TOVRA_DARK, TOVRA_LIGHT, VANTERI } = ThemeVariants;

/** The partner's skin goes when its user leaves the account, whichever way. */
export function useLeavePartnerSkin(): void {
  const { themeId, isDark } = useThemeManager();
  const changeSkin = useSkinChange();
  // A login puts the skin on before it stores the token; one that was given up leaves it behind.
  const isLoading = useSelector(getLoading);
  const isLoggedOut = useSelector(getAccountToken) === '' && !isLoading;
  useEffect(() => {
    if (isLoggedOut && themeId === VANTERI) void changeSkin(isDark ? TOVRA_DARK : TOVRA_LIGHT);
  }, [isLoggedOut]);
}
