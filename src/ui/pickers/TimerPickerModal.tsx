import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Text, View } from 'react-native';
import { readFontScale } from '#/platform/fontScale';
import { BottomSheet } from '../BottomSheet';
import { Button } from '../Button';
import { Label } from '../Label';
import { createThemedStyles, useTheme } from '../theme/createThemedStyles';
import { Fonts } from '../theme/typography';
import { useWheelHeight, Wheel } from './Wheel';

const numbersBelow = (end: number) =>
  Array.from({ length: end }, (_, number) => String(number).padStart(2, '0'));
const HOURS = numbersBelow(24);
const MINUTES = numbersBelow(60);

/** How long the wheels are delayed. They are slow to render, so the sheet starts to move first. */
const WHEELS_DELAY_MS = 50;

interface TimerPickerModalProps {
  showPicker: boolean;
  /** Called when the user closes the sheet or saves. Has to clear `showPicker`. */
  handleBackdropPress(): void;
  /** Only used for the first render. Later, the wheels stay where the user has left them. */
  initialValue?: { hour?: number | string; minute?: number | string };
  onSave?(value: { hour: number; minute: number }): void;
  label?: string;
}

export function TimerPickerModal(props: TimerPickerModalProps) {
  const { showPicker, handleBackdropPress, initialValue = {}, onSave, label } = props;
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  const [hour, setHour] = useState(() => String(initialValue.hour ?? '').padStart(2, '0'));
  const [minute, setMinute] = useState(() => String(initialValue.minute ?? '').padStart(2, '0'));
  const [isReady, setIsReady] = useState(false);

  useEffect(() => {
    if (!showPicker) return; // the wheels stay until the sheet has slid away
    setIsReady(false);
    const timer = setTimeout(() => setIsReady(true), WHEELS_DELAY_MS);
    return () => clearTimeout(timer);
  }, [showPicker]);

  const save = () => {
    onSave?.({ hour: Number(hour), minute: Number(minute) });
    handleBackdropPress();
  };

  return (
    <BottomSheet
      isVisible={showPicker}
      onClose={handleBackdropPress}
      label={label ?? t('common:set_time')}
      buttons={<Button text={t('common:save')} onPress={save} />}
    >
      {label && <Label text={label} style={styles.label} />}
      <View style={styles.panel}>
        <View
          // Has its full height before the wheels are rendered, so that the sheet doesn't grow while it opens.
          style={[styles.wheels, { height: useWheelHeight() }]}
        >
          {isReady && (
            <>
              <View style={styles.wheel}>
                <Wheel
                  items={HOURS}
                  selected={hour}
                  onSelect={setHour}
                  label={t('timer:duration_hour_plural')}
                />
                <Text style={styles.unit}>{t('common:abbreviations:hour')}</Text>
              </View>
              <View style={styles.wheel}>
                <Wheel
                  items={MINUTES}
                  selected={minute}
                  onSelect={setMinute}
                  label={t('timer:duration_minute_plural')}
                />
                <Text style={styles.unit}>{t('common:abbreviations:min')}</Text>
              </View>
            </>
          )}
        </View>
      </View>
    </BottomSheet>
  );
}

const sheet = createThemedStyles(({ text, brightness, size }) => ({
  label: { ...Fonts.titleLarge, color: text, textAlign: 'center' },
  panel: {
    marginHorizontal: 20,
    paddingRight: 20,
    paddingVertical: size.l,
    borderRadius: size.l,
    backgroundColor: brightness,
  },
  wheels: { flexDirection: 'row', justifyContent: 'center', gap: 40 },
  wheel: { flexDirection: 'row', alignItems: 'center' },
  unit: { ...Fonts.titleSmall, color: text, marginLeft: -28 / readFontScale(), top: 8 },
}));
