import type { AppTheme } from '#/core/themes/themes';
import { ThemeVariants } from '#/core/themes/themeVariants';

interface Wearer {
  /** A customer of the partner. */
  isPartnerUser: boolean;
  themeId: string | undefined;
  devices: readonly { productId: string }[];
}

const isPartnerSkin = ({ id }: AppTheme) => id === ThemeVariants.VANTERI;

/**
 * The skins that a user may choose. The partner's skin is for the partner's customers, who get the
 * others only together with one of the maker's own devices.
 */
export function offerSkins(themes: readonly AppTheme[], { isPartnerUser, themeId, devices }: Wearer) {
  const available = themes.filter(({ isAvailable }) => isAvailable);
  const ownSkins = available.filter((theme) => !isPartnerSkin(theme));
  if (!isPartnerUser && themeId !== ThemeVariants.VANTERI) return ownSkins;
  if (devices.some(({ productId }) => productId.startsWith('@tovra'))) return available;
  const partnerSkin = themes.filter(isPartnerSkin);
  return partnerSkin.length > 0 ? partnerSkin : ownSkins;
}
