import { View } from 'react-native';
import { CheckIcon } from '#/icons';
import { createThemedStyles, useTheme } from './theme/createThemedStyles';

interface CheckBoxProps {
  label?: string;
  isChecked?: boolean;
  /** The row around it already says its name and state. */
  decorative?: boolean;
}

/** The check box alone; its touches reach the row around it. */
export function CheckBoxBaseComponent({ label, isChecked, decorative }: CheckBoxProps) {
  const [styles, colors] = useTheme(sheet);
  const role = decorative
    ? ({ 'aria-hidden': true } as const)
    : ({
        accessibilityRole: 'checkbox',
        accessibilityState: { checked: Boolean(isChecked) },
        accessibilityLabel: label,
        accessibilityHint: `selects or deselects ${label}`,
      } as const);
  return (
    <View {...role} style={[styles.box, isChecked && styles.ticked]}>
      {isChecked && <CheckIcon size={18} iconColor={colors.button.text} />}
    </View>
  );
}

const sheet = createThemedStyles(({ primary, quiet }) => ({
  box: {
    width: 26,
    height: 26,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 1,
    borderRadius: 13,
    borderColor: quiet,
    pointerEvents: 'none',
  },
  ticked: { borderColor: primary, backgroundColor: primary },
}));
