import type { ReactNode } from 'react';
import {
  type GestureResponderEvent,
  type StyleProp,
  StyleSheet,
  type TextStyle,
  View,
  type ViewStyle,
} from 'react-native';
import { CheckIcon } from '#/icons';
import { Box } from './Box';
import { confirm } from './confirm';
import { ControlName } from './controlName';
import { Divider, type DividerProps } from './Divider';
import { Label } from './Label';
import { ListItemSecondary } from './ListItemSecondary';
import { Touchable } from './Touchable';
import { createThemedStyles, useTheme } from './theme/createThemedStyles';

export interface ListItemProps {
  label?: string;
  labelNumberOfLines?: number;
  subLabel?: string;
  subLabelNumberOfLines?: number;
  icon?: ReactNode;
  /** A text is drawn as the row's secondary text. */
  leftElement?: ReactNode;
  middleElement?: ReactNode;
  rightElement?: ReactNode;
  /** Without an event when the user has confirmed the press first. */
  onPress?(event?: GestureResponderEvent): void;
  onLongPress?(event: GestureResponderEvent): void;
  confirmationTitle?: string;
  confirmationMessage?: string;
  /** For what cannot be undone: the label warns, and the yes to the question must be chosen. */
  destructive?: boolean;
  disabled?: boolean;
  /** The chosen one of several rows. */
  active?: boolean;
  divider?: boolean;
  dividerProps?: DividerProps;
  hint?: string;
  style?: StyleProp<ViewStyle>;
  labelStyle?: StyleProp<TextStyle>;
  subLabelStyle?: StyleProp<TextStyle>;
}

export function ListItem(props: ListItemProps) {
  const { onPress, onLongPress, confirmationTitle, confirmationMessage, destructive, disabled } = props;
  if (!onPress && !onLongPress) {
    return (
      <View>
        <RowContent {...props} />
      </View>
    );
  }
  // Its texts are its name, so a screen reader says the value at the right too.
  return (
    <Touchable
      accessibilityHint={props.hint}
      style={layout.touchArea}
      disabled={disabled}
      onLongPress={onLongPress}
      onPress={(event) =>
        confirmationTitle || confirmationMessage
          ? confirm(
              confirmationTitle ?? '',
              confirmationMessage,
              () => onPress?.(),
              destructive ? 'destructive' : undefined,
            )
          : onPress?.(event)
      }
    >
      <RowContent {...props} />
    </Touchable>
  );
}

function RowContent(props: ListItemProps) {
  const { label, subLabel, leftElement, rightElement, disabled, active, destructive } = props;
  const [styles, { accent }] = useTheme(sheet);
  const element = (value: ReactNode) =>
    typeof value === 'string' ? <ListItemSecondary text={value} disabled={disabled} /> : value;

  return (
    <ControlName value={label}>
      <Box style={props.style}>
        <View style={[styles.row, Boolean(leftElement || rightElement) && styles.apart]}>
          {props.icon && <View style={styles.icon}>{props.icon}</View>}
          {element(leftElement)}
          <View style={styles.texts}>
            <Label
              text={label}
              numberOfLines={props.labelNumberOfLines ?? 1}
              style={[
                styles.label,
                destructive && styles.destructive,
                disabled && styles.disabled,
                active && styles.active,
                props.labelStyle,
              ]}
            />
            {subLabel && (
              <Label
                secondary
                text={subLabel}
                numberOfLines={props.subLabelNumberOfLines ?? 1}
                style={[disabled ? styles.disabled : styles.quiet, props.subLabelStyle]}
              />
            )}
            {element(props.middleElement)}
          </View>
          {element(rightElement)}
          {active && <CheckIcon iconColor={accent} style={styles.check} />}
        </View>
      </Box>
      {props.divider && <Divider {...props.dividerProps} />}
    </ControlName>
  );
}

const layout = StyleSheet.create({
  touchArea: { borderRadius: 16 },
});

const sheet = createThemedStyles(({ accent, disabled, quiet, danger, size }) => ({
  row: { flex: 1, flexDirection: 'row', alignItems: 'center' },
  apart: { justifyContent: 'space-between' },
  icon: { marginRight: size.m },
  texts: { flex: 1 },
  check: { marginLeft: size.m, flexShrink: 0 },
  label: { paddingRight: size.horizontal, flexShrink: 1, flexGrow: 1 },
  disabled: { color: disabled },
  quiet: { color: quiet },
  active: { color: accent },
  destructive: { color: danger },
}));
