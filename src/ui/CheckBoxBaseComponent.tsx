import { View } from 'react-native';
import { CheckIcon } from '#/icons';
import { createThemedStyles, useTheme } from './theme/createThemedStyles';

/** Only the picture of a check box. The surrounding control handles touches, and provides the name and state. */
export function CheckBoxBaseComponent({ isChecked }: { isChecked?: boolean }) {
  const [styles, colors] = useTheme(sheet);
  return (
    <View aria-hidden style={[styles.box, isChecked && styles.ticked]}>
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
