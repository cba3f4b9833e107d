import type { ReactNode } from 'react';
import {
  type GestureResponderEvent,
  type StyleProp,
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
import { PressableBox } from './PressableBox';
import { Touchable, type TouchableProps } from './Touchable';
import { createThemedStyles, useTheme } from './theme/createThemedStyles';

export interface ListItemProps {
  label?: string;
  labelNumberOfLines?: number;
  subLabel?: string;
  subLabelNumberOfLines?: number;
  icon?: ReactNode;
  /** A switch, a field or a button: what the row holds at its right end to be used by itself. */
  control?: ReactNode;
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
  /** The same, of a row that shows it by a look of its own. */
  selected?: boolean;
  divider?: boolean;
  dividerProps?: DividerProps;
  hint?: string;
  style?: StyleProp<ViewStyle>;
  labelStyle?: StyleProp<TextStyle>;
  subLabelStyle?: StyleProp<TextStyle>;
}

export function ListItem(props: ListItemProps) {
  const { onPress, onLongPress, confirmationTitle, confirmationMessage, destructive } = props;
  const [styles] = useTheme(sheet);
  const content = <RowContent {...props} />;
  const divider = props.divider && <Divider {...props.dividerProps} />;
  if (!onPress && !onLongPress) {
    return (
      <View>
        <Box style={props.style}>{content}</Box>
        {divider}
      </View>
    );
  }
  const press: TouchableProps = {
    accessibilityHint: props.hint === props.label ? undefined : props.hint,
    selected: props.selected ?? props.active,
    disabled: props.disabled,
    onLongPress,
    onPress: (event) =>
      confirmationTitle || confirmationMessage
        ? confirm(
            confirmationTitle ?? '',
            confirmationMessage,
            () => onPress?.(),
            destructive ? 'destructive' : undefined,
          )
        : onPress?.(event),
  };
  if (props.control !== undefined) {
    return (
      <View>
        <PressableBox {...press} accessibilityLabel={props.label} style={props.style}>
          {content}
        </PressableBox>
        {divider}
      </View>
    );
  }
  // Its texts are its name, so a screen reader says the value at the right too.
  return (
    <Touchable {...press} style={styles.touchArea}>
      <Box style={props.style}>{content}</Box>
      {divider}
    </Touchable>
  );
}

function RowContent(props: ListItemProps) {
  const { label, subLabel, leftElement, rightElement, control, disabled, active, destructive } = props;
  const [styles, { accent }] = useTheme(sheet);
  const behind = control !== undefined && styles.untouchable;
  const element = (value: ReactNode) =>
    typeof value === 'string' ? <ListItemSecondary text={value} disabled={disabled} /> : value;

  return (
    <ControlName value={label}>
      <View
        style={[
          styles.row,
          Boolean(leftElement || rightElement || control) && styles.apart,
          control !== undefined && styles.aboveArea,
        ]}
      >
        {props.icon && <View style={[styles.icon, behind]}>{props.icon}</View>}
        {element(leftElement)}
        <View style={[styles.texts, behind]}>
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
        {control}
        {active && <CheckIcon iconColor={accent} style={styles.check} />}
      </View>
    </ControlName>
  );
}

const sheet = createThemedStyles(({ accent, disabled, quiet, danger, size }) => ({
  touchArea: { borderRadius: 16 },
  row: { flex: 1, flexDirection: 'row', alignItems: 'center' },
  aboveArea: { pointerEvents: 'box-none' },
  untouchable: { pointerEvents: 'none' },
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
