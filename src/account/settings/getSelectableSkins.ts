import type { AppTheme } from '#/core/themes/themes';
import { ThemeVariants } from '#/core/themes/themeVariants';

interface SkinOptions {
  isPartnerUser: boolean;
  themeId: string | undefined;
  devices: readonly { productId: string }[];
}

const isPartnerSkin = ({ id }: AppTheme) => id === ThemeVariants.VANTERI;

/**
 * The skin of the partner Vanteri is only for Vanteri's customers. They only get the other skins if they also have a
 * Tovra device.
 */
export function getSelectableSkins(
  themes: readonly AppTheme[],
  { isPartnerUser, themeId, devices }: SkinOptions,
) {
  const available = themes.filter(({ isAvailable }) => isAvailable);
  const ownSkins = available.filter((theme) => !isPartnerSkin(theme));
  if (!isPartnerUser && themeId !== ThemeVariants.VANTERI) return ownSkins;
  if (devices.some(({ productId }) => productId.startsWith('@tovra'))) return available;
  const partnerSkin = themes.filter(isPartnerSkin);
  return partnerSkin.length > 0 ? partnerSkin : ownSkins;
}
