import { Back } from '#/icons';
import { defaultStyleSheetFactory, useTheme } from './theme/createThemedStyles';

/** The back arrow of the screen headers. */
export function BackImage() {
  const [, { text }] = useTheme(defaultStyleSheetFactory);
  return <Back iconColor={text} />;
}
