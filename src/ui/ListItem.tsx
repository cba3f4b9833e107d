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
import { ControlNameContext } from './controlName';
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
  /** An interactive element at the right end, such as a switch. It can be pressed separately from the row. */
  control?: ReactNode;
  /** Strings in `leftElement`, `middleElement` and `rightElement` are rendered as a `ListItemSecondary`. */
  leftElement?: ReactNode;
  middleElement?: ReactNode;
  rightElement?: ReactNode;
  /** Called without an event if the user had to confirm the press first. */
  onPress?(event?: GestureResponderEvent): void;
  onLongPress?(event: GestureResponderEvent): void;
  confirmationTitle?: string;
  confirmationMessage?: string;
  /** Set for irreversible actions. The label gets a warning colour, and the confirmation dialog focuses "No" first. */
  destructive?: boolean;
  disabled?: boolean;
  /** Whether this row is the selected one of several. */
  active?: boolean;
  /** Like `active`, but only for screen readers. It doesn't change how the row looks. */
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
  const pressProps: TouchableProps = {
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
        <PressableBox {...pressProps} accessibilityLabel={props.label} style={props.style}>
          {content}
        </PressableBox>
        {divider}
      </View>
    );
  }
  // Has no accessibility label, so that screen readers read all texts of the row, including the value at the right.
  return (
    <Touchable {...pressProps} style={styles.touchArea}>
      <Box style={props.style}>{content}</Box>
      {divider}
    </Touchable>
  );
}

function RowContent(props: ListItemProps) {
  const { label, subLabel, leftElement, rightElement, control, disabled, active, destructive } = props;
  const [styles, { accent }] = useTheme(sheet);
  const untouchable = control !== undefined && styles.untouchable;
  const element = (value: ReactNode) =>
    typeof value === 'string' ? <ListItemSecondary text={value} disabled={disabled} /> : value;

  return (
    <ControlNameContext value={label}>
      <View
        style={[
          styles.row,
          Boolean(leftElement || rightElement || control) && styles.spaceBetween,
          control !== undefined && styles.aboveArea,
        ]}
      >
        {props.icon && <View style={[styles.icon, untouchable]}>{props.icon}</View>}
        {element(leftElement)}
        <View style={[styles.texts, untouchable]}>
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
    </ControlNameContext>
  );
}

const sheet = createThemedStyles(({ accent, disabled, quiet, danger, size }) => ({
  touchArea: { borderRadius: 16 },
  row: { flex: 1, flexDirection: 'row', alignItems: 'center' },
  aboveArea: { pointerEvents: 'box-none' },
  untouchable: { pointerEvents: 'none' },
  spaceBetween: { justifyContent: 'space-between' },
  icon: { marginRight: size.m },
  texts: { flex: 1 },
  check: { marginLeft: size.m, flexShrink: 0 },
  label: { paddingRight: size.horizontal, flexShrink: 1, flexGrow: 1 },
  disabled: { color: disabled },
  quiet: { color: quiet },
  active: { color: accent },
  destructive: { color: danger },
}));
