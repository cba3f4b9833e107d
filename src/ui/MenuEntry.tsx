import type { ReactElement } from 'react';
import { Pressable } from 'react-native';
import { MenuIcon } from '#/icons';
import { Divider } from './Divider';
import { RowFocusRing } from './focusRing';
import { Label } from './Label';
import { createThemedStyles, useTheme } from './theme/createThemedStyles';

interface MenuEntryProps {
  label: string;
  /** The name of a menu icon, or a custom icon. */
  icon: string | ReactElement;
  /** Called as soon as the finger touches the row. */
  onPress?(): void;
  divider?: boolean;
}

export function MenuEntry({ label, icon, onPress, divider }: MenuEntryProps) {
  const [styles, colors] = useTheme(sheet);
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={label}
      onPressIn={onPress}
      // Without this, presses in a browser are reported after a short delay, and quicker taps are missed.
      {...{ delayPressIn: 0 }}
      style={styles.row}
    >
      {typeof icon === 'string' ? (
        <MenuIcon icon={icon} iconColor={colors.text} accentColor={colors.tone} />
      ) : (
        icon
      )}
      <Label text={label} style={styles.label} />
      {divider && <Divider />}
      <RowFocusRing />
    </Pressable>
  );
}

const sheet = createThemedStyles(({ text, size }) => ({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    paddingVertical: size.l,
    paddingLeft: size.horizontal,
  },
  label: { flex: 1, paddingLeft: size.m, color: text },
}));
