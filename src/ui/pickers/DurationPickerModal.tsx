import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { Backspace } from '#/icons';
import { Box } from '../Box';
import { Label } from '../Label';
import { Overlay } from '../Overlay';
import { ContentAboveButtons } from '../sheets/ContentAboveButtons';
import { Touchable } from '../Touchable';
import { createThemedStyles, useTheme } from '../theme/createThemedStyles';
import { responsiveSize } from '../theme/responsiveSize';
import { Fonts } from '../theme/typography';
import { useLandscapeLayout } from '../useLandscapeLayout';
import { digitsOfMs, fieldsOfDigits, msOfDigits, pressKey } from './durationDigits';

const KEYS = ['1', '2', '3', '4', '5', '6', '7', '8', '9', '00', '0', 'backspace'];

/** The units of the fields, and the number of digits that have to be typed to reach each field. */
const FIELDS = [
  ['h', 7],
  ['m', 5],
  ['s', 3],
  ['cs', 1],
] as const;

interface DurationPickerModalProps {
  /** In milliseconds, like the duration that `handleSubmit` receives. */
  duration?: number;
  isVisible: boolean;
  /** Called when the user cancels or taps outside. Has to hide the picker. */
  onBackdropPress(): void;
  handleSubmit(duration: number): void;
  headerElement?: ReactNode;
  /** Offers only seconds and hundredths. */
  restriction?: boolean;
}

/** Digits enter from the right, as on a microwave oven. */
export function DurationPickerModal(props: DurationPickerModalProps) {
  const { duration, isVisible, onBackdropPress, handleSubmit, headerElement, restriction } = props;
  const { t } = useTranslation();
  const [styles, colors] = useTheme(sheet);
  const isLandscape = useLandscapeLayout();
  const storedDigits = () => digitsOfMs(duration, { hasMinutes: !restriction });
  const [digits, setDigits] = useState(storedDigits);

  const cancel = () => {
    onBackdropPress();
    setDigits(storedDigits);
  };
  const values = fieldsOfDigits(digits);

  return (
    <Overlay isVisible={isVisible} onClose={cancel} label={t('common:set_time')} dimming={0.8}>
      <Box style={styles.sheet}>
        <ContentAboveButtons
          style={isLandscape && styles.sideBySide}
          buttons={
            <View style={[styles.actions, isLandscape && styles.closer]}>
              <Touchable
                accessibilityLabel={t('common:cancel')}
                onPress={cancel}
                reach={10}
                style={styles.action}
              >
                <Label text={t('common:cancel')} style={styles.actionText} />
              </Touchable>
              <Touchable
                accessibilityLabel={t('common:set_time')}
                onPress={() => handleSubmit(msOfDigits(digits))}
                reach={10}
                style={styles.action}
              >
                <Label text={t('common:set_time')} style={styles.actionText} />
              </Touchable>
            </View>
          }
        >
          <View style={isLandscape && styles.aside}>
            {headerElement}
            <Box style={styles.values}>
              {FIELDS.map(([marker, minDigits], index) => {
                if (restriction && index < 2) return null;
                const color = digits.length >= minDigits ? colors.accent : colors.quiet;
                return (
                  <Box key={marker} style={styles.field}>
                    <Label text={String(values[index]).padStart(2, '0')} style={[styles.digits, { color }]} />
                    <Label text={marker} style={[styles.marker, { color }]} />
                  </Box>
                );
              })}
            </Box>
          </View>
          <View style={styles.keypad}>
            {KEYS.map((key) => (
              <Touchable
                key={key}
                accessibilityLabel={key === 'backspace' ? t('spoken:backspace') : key}
                style={styles.key}
                onPress={() => setDigits((last) => pressKey(last, key, restriction ? 4 : 8))}
              >
                {key === 'backspace' ? <Backspace iconColor={colors.text} /> : <Label text={key} />}
              </Touchable>
            ))}
          </View>
        </ContentAboveButtons>
      </Box>
    </Overlay>
  );
}

const sheet = createThemedStyles(({ accent, brightness, cardSecondary, size }) => ({
  sheet: { flexDirection: 'column', maxWidth: '92%', maxHeight: '100%', backgroundColor: cardSecondary },
  sideBySide: { flexDirection: 'row', alignItems: 'center', gap: size.l },
  aside: { flexShrink: 1 },
  values: { justifyContent: 'center', backgroundColor: cardSecondary },
  field: {
    justifyContent: 'center',
    paddingVertical: 0,
    paddingHorizontal: size.s,
    backgroundColor: cardSecondary,
  },
  digits: {
    ...Fonts.headline,
    fontSize: responsiveSize(size.xl),
    lineHeight: responsiveSize(size.xl),
    textAlign: 'center',
    fontVariant: ['tabular-nums'],
  },
  marker: {
    ...Fonts.labelSecondary,
    textTransform: 'lowercase',
    lineHeight: responsiveSize(size.xl),
    alignSelf: 'flex-end',
    marginLeft: size.s / 2,
  },
  keypad: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignSelf: 'center',
    justifyContent: 'center',
    maxWidth: 204,
  },
  key: {
    width: 60,
    height: 60,
    margin: size.s,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 30,
    backgroundColor: brightness,
  },
  actions: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'flex-end', marginTop: size.l },
  closer: { marginTop: -size.s },
  action: { marginLeft: size.xl, marginTop: size.l, marginBottom: size.s },
  actionText: { color: accent },
}));
