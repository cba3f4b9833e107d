/*
 * Draws a row with a label, an optional second line and a check box, all of which is one control.
 * `Touchable` takes the press and tells screen readers about the state, while
 * `CheckBoxBaseComponent` only draws the tick. Both get the same `value`, so what is spoken and
 * what is shown agree.
 */
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { type StyleProp, type TextStyle, View, type ViewStyle } from 'react-native';
import { Box } from './Box';
import { CheckBoxBaseComponent } from './CheckBoxBaseComponent';
import { Divider } from './Divider';
import { Label } from './Label';
import { Touchable } from './Touchable';
import { createThemedStyles, useTheme } from './theme/createThemedStyles';

interface CheckItemProps {
  label: string;
  /**
   * If it is missing, the row counts as not ticked.
   */
  value?: boolean;
  /** Has to change `value`, because the row has no state of its own. */
  onPress?(): void;
  subLabel?: string;
  style?: StyleProp<ViewStyle>;
  disabled?: boolean;
  /**
   * The line is placed inside the touch area but outside the box, so it runs along the bottom of
   * the whole row.
   */
  divider?: boolean;
  leftElement?: ReactNode;
  labelStyle?: StyleProp<TextStyle>;
  subLabelStyle?: StyleProp<TextStyle>;
}

export function CheckItem(props: CheckItemProps) {
  const { label, value, onPress, subLabel, disabled, divider, leftElement } = props;
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  // Comes before `labelStyle` and `subLabelStyle` in the lists below, so a colour in those also
  // applies to a disabled row. The font size of the second line can't be changed that way, because
  // `styles.subLabel` comes last.
  const color = disabled && styles.disabled;
  return (
    <Touchable
      accessibilityRole="checkbox"
      accessibilityState={{ checked: Boolean(value) }}
      accessibilityHint={t('spoken:ticks', { name: label })}
      disabled={disabled}
      style={styles.touchArea}
      onPress={onPress}
    >
      <Box style={props.style}>
        <View style={styles.row}>
          <View style={styles.texts}>
            <View style={styles.title}>
              {leftElement}
              <Label text={label} numberOfLines={1} style={[styles.label, color, props.labelStyle]} />
            </View>
            {subLabel && <Label text={subLabel} style={[color, props.subLabelStyle, styles.subLabel]} />}
          </View>
          <CheckBoxBaseComponent isChecked={value} />
        </View>
      </Box>
      {divider && <Divider />}
    </Touchable>
  );
}

const sheet = createThemedStyles(({ disabled, size }) => ({
  touchArea: { borderRadius: 16 },
  row: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: size.m },
  texts: { flex: 1 },
  title: { flexDirection: 'row', alignItems: 'center' },
  label: { flexShrink: 1 },
  subLabel: { fontSize: 13 },
  disabled: { color: disabled },
}));
