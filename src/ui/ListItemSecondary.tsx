import { Label } from './Label';
import { createThemedStyles, useTheme } from './theme/createThemedStyles';

interface ListItemSecondaryProps {
  text?: string;
  disabled?: boolean;
}

/** The chosen value at the right of a row. */
export function ListItemSecondary({ text = '', disabled }: ListItemSecondaryProps) {
  const [styles] = useTheme(sheet);
  return <Label text={text} numberOfLines={1} style={[styles.text, disabled && styles.disabled]} />;
}

const sheet = createThemedStyles(({ accent, disabled }) => ({
  text: { textAlign: 'right', paddingHorizontal: 5, color: accent },
  disabled: { color: disabled },
}));
