import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Text, View } from 'react-native';
import { UtilClose } from '#/icons';
import { BottomSheet } from '../BottomSheet';
import { Button } from '../Button';
import { Label } from '../Label';
import { Touchable } from '../Touchable';
import { createThemedStyles, useTheme } from '../theme/createThemedStyles';
import { Fonts } from '../theme/typography';
import { Wheel } from './Wheel';

const numbersBelow = (end: number) =>
  Array.from({ length: end }, (_, number) => String(number).padStart(2, '0'));
const HOURS = numbersBelow(24);
const MINUTES = numbersBelow(60);

/** The sheet is on its way up before the wheels, heavy as they are, join in. */
const WHEELS_DELAY_MS = 50;

interface TimerPickerModalProps {
  showPicker: boolean;
  /** Called whenever the sheet closes, after a save too; the owner clears its flag. */
  handleBackdropPress(): void;
  /** Read once; later the wheels stay where the user left them. */
  initialValue?: { hour?: number | string; minute?: number | string };
  onSave?(value: { hour: number; minute: number }): void;
  label?: string;
}

export function TimerPickerModal(props: TimerPickerModalProps) {
  const { showPicker, handleBackdropPress, initialValue = {}, onSave, label } = props;
  const { t } = useTranslation();
  const [styles, colors] = useTheme(sheet);
  const [hour, setHour] = useState(() => String(initialValue.hour ?? '').padStart(2, '0'));
  const [minute, setMinute] = useState(() => String(initialValue.minute ?? '').padStart(2, '0'));
  const [isReady, setIsReady] = useState(false);

  useEffect(() => {
    if (!showPicker) return; // they go when the sheet has slid away
    setIsReady(false);
    const timer = setTimeout(() => setIsReady(true), WHEELS_DELAY_MS);
    return () => clearTimeout(timer);
  }, [showPicker]);

  const save = () => {
    onSave?.({ hour: Number(hour), minute: Number(minute) });
    handleBackdropPress();
  };
  const hourMark = t('common:abbreviations:hour');
  const minuteMark = t('common:abbreviations:min');

  return (
    <BottomSheet isVisible={showPicker} onClose={handleBackdropPress} label={label ?? t('common:set_time')}>
      <View style={styles.content}>
        <Touchable
          accessibilityLabel={t('spoken:close')}
          onPress={handleBackdropPress}
          reach={8}
          style={styles.close}
        >
          <UtilClose backgroundColor={colors.primary} iconColor={colors.button.text} />
        </Touchable>
        {label && <Label text={label} style={styles.label} />}
        <View style={styles.wheels}>
          {isReady && (
            <>
              <View style={styles.wheel}>
                <Wheel items={HOURS} selected={hour} onSelect={setHour} label={hourMark} />
                <Text style={styles.unit}>{hourMark}</Text>
              </View>
              <View style={styles.wheel}>
                <Wheel items={MINUTES} selected={minute} onSelect={setMinute} label={minuteMark} />
                <Text style={styles.unit}>{minuteMark}</Text>
              </View>
            </>
          )}
        </View>
        <Button text={t('common:save')} onPress={save} />
      </View>
    </BottomSheet>
  );
}

const sheet = createThemedStyles(({ text, brightness, size }) => ({
  content: { gap: size.l, paddingBottom: size.l },
  close: { alignSelf: 'flex-end' },
  label: { ...Fonts.titleLarge, color: text, textAlign: 'center' },
  wheels: {
    flexDirection: 'row',
    justifyContent: 'center',
    gap: 40,
    // The panel keeps its room until the wheels are there.
    minHeight: 200 + 2 * size.l,
    margin: 20,
    paddingRight: 20,
    paddingVertical: size.l,
    borderRadius: size.l,
    backgroundColor: brightness,
  },
  wheel: { flexDirection: 'row', alignItems: 'center' },
  unit: { ...Fonts.titleSmall, color: text, marginLeft: -28, top: 8 },
}));
