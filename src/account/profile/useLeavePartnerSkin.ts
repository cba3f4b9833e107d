import { useEffect } from 'react';
import { useSelector } from 'react-redux';
import { getAccountToken, getLoading } from '#/core/account/accountSlice';
import { ThemeVariants } from '#/core/themes/themeVariants';
import { useThemeManager } from '#/ui/theme/themeManager';
import { useSkinChange } from '#/ui/theme/useSkinChange';

const { TOVRA_DARK, TOVRA_LIGHT, VANTERI } = ThemeVariants;

/** Replaces the skin of the partner Vanteri when the user is no longer logged in. */
export function useLeavePartnerSkin(): void {
  const { themeId, isDark } = useThemeManager();
  const changeSkin = useSkinChange();
  // A login applies the skin before it stores the token. If that login is cancelled, the skin has to be replaced again.
  const isLoading = useSelector(getLoading);
  const isLoggedOut = useSelector(getAccountToken) === '' && !isLoading;
  useEffect(() => {
    if (isLoggedOut && themeId === VANTERI) void changeSkin(isDark ? TOVRA_DARK : TOVRA_LIGHT);
  }, [isLoggedOut]);
}
