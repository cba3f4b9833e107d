import { Label } from './Label';
import { createThemedStyles, useTheme } from './theme/createThemedStyles';

interface ListItemSecondaryProps {
  text?: string;
  numberOfLines?: number;
  disabled?: boolean;
}

/** The selected value at the right of a row. */
export function ListItemSecondary({ text = '', numberOfLines = 1, disabled }: ListItemSecondaryProps) {
  const [styles] = useTheme(sheet);
  return (
    <Label text={text} numberOfLines={numberOfLines} style={[styles.text, disabled && styles.disabled]} />
  );
}

const sheet = createThemedStyles(({ accent, disabled }) => ({
  // Limits long values, such as the name of a room, to leave enough space for the label.
  text: { maxWidth: '60%', textAlign: 'right', paddingHorizontal: 5, color: accent },
  disabled: { color: disabled },
}));
