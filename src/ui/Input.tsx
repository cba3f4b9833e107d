import { type Ref, useId, useState } from 'react';
import { useTranslation } from 'react-i18next';
import {
  type StyleProp,
  TextInput,
  type TextInputProps,
  type TextStyle,
  View,
  type ViewStyle,
} from 'react-native';
import { UtilEye, UtilEyePasive } from '#/icons';
import { Box } from './Box';
import { Label } from './Label';
import { Touchable } from './Touchable';
import { createThemedStyles, useTheme } from './theme/createThemedStyles';
import { Fonts } from './theme/typography';

export interface InputProps extends Omit<TextInputProps, 'style'> {
  value?: string;
  label?: string;
  labelStyle?: StyleProp<TextStyle>;
  /** Whether the user has already been in the field. Errors aren't shown before that. */
  touched?: boolean;
  errors?: string;
  errorStyle?: StyleProp<TextStyle>;
  onIconPress?(): void;
  /** With 0 or less, the height depends on the content. */
  inputHeight?: number;
  center?: boolean;
  forwardRef?: Ref<TextInput>;
  inputStyle?: StyleProp<TextStyle>;
  style?: StyleProp<ViewStyle>;
}

export function Input(props: InputProps) {
  const {
    value,
    label,
    labelStyle,
    touched = false,
    errors,
    errorStyle,
    onFocus,
    onBlur,
    secureTextEntry = false,
    onIconPress,
    inputHeight = 56,
    center = false,
    autoFocus = false,
    forwardRef,
    inputStyle,
    style,
    ...field
  } = props;
  const { t } = useTranslation();
  const [styles, colors] = useTheme(sheet);
  const [revealed, setRevealed] = useState(false);
  const [focused, setFocused] = useState(false);
  const hasError = touched && Boolean(errors);
  const errorId = useId();

  return (
    <View style={style}>
      {label && <Label secondary text={label} style={[styles.label, labelStyle]} />}
      <Box style={[styles.box, focused && styles.focused]}>
        <TextInput
          ref={forwardRef}
          value={value}
          autoFocus={autoFocus}
          // Also set while the field is empty. A change at the first letter would move the cursor before that letter.
          secureTextEntry={secureTextEntry && !revealed}
          placeholderTextColor={colors.quiet}
          underlineColorAndroid="transparent"
          clearButtonMode="while-editing"
          accessibilityLabel={label ?? field.placeholder}
          accessibilityHint={label && t('spoken:text_input')}
          {...(hasError && { 'aria-invalid': true, 'aria-describedby': errorId })}
          // Handles the press here. Otherwise, the surrounding screen would handle it, and close the keyboard again.
          onStartShouldSetResponder={() => true}
          {...field}
          onFocus={(event) => {
            setFocused(true);
            onFocus?.(event);
          }}
          onBlur={(event) => {
            setFocused(false);
            onBlur?.(event);
          }}
          style={[
            styles.field,
            value ? styles.text : styles.placeholder,
            inputHeight > 0 && { height: inputHeight },
            center ? styles.center : styles.left,
            inputStyle,
          ]}
        />
        {secureTextEntry && (
          <Touchable
            accessibilityLabel={t('spoken:password')}
            accessibilityHint={t('spoken:shows_password')}
            selected={revealed}
            style={styles.eye}
            onPress={() => {
              setRevealed(!revealed);
              onIconPress?.();
            }}
          >
            {revealed ? (
              <UtilEyePasive iconColor={colors.text} accentColor={colors.accent} cardColor={colors.card} />
            ) : (
              <UtilEye iconColor={colors.text} />
            )}
          </Touchable>
        )}
      </Box>
      {hasError && (
        <Label
          secondary
          nativeID={errorId}
          text={errors}
          accessibilityRole="alert"
          style={[styles.error, center && styles.centerError, errorStyle]}
        />
      )}
    </View>
  );
}

const sheet = createThemedStyles(({ text, accent, danger, size }) => ({
  label: { color: text, marginBottom: size.m },
  box: { padding: 0, paddingLeft: size.m },
  focused: { outlineWidth: 2, outlineStyle: 'solid', outlineColor: text, outlineOffset: -2 },
  field: { flex: 1, minWidth: 0, outlineWidth: 0, color: text },
  text: { ...Fonts.label, lineHeight: 22 },
  placeholder: Fonts.placeholder,
  left: { textAlign: 'left', paddingHorizontal: 7 },
  center: { textAlign: 'center' },
  eye: { padding: 10, justifyContent: 'center' },
  error: { marginTop: 5, marginLeft: 15, fontSize: 12, textAlign: 'left', color: accent },
  centerError: { marginRight: 15, textAlign: 'center', color: danger },
}));
