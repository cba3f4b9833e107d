import type { ComponentProps } from 'react';
import { Link } from '#/ui/Link';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';

/** A link in small text. */
export function TextLink({ style, ...link }: ComponentProps<typeof Link>) {
  const [styles] = useTheme(sheet);
  return <Link {...link} style={[styles.link, style]} />;
}

const sheet = createThemedStyles(({ text }) => ({
  link: { color: text, fontSize: 14 },
}));
