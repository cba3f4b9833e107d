import { type ReactNode, useState } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';
import { View } from 'react-native';
import { getTransitionDurationTime } from '#/ui/durationTexts';
import { Label } from '#/ui/Label';
import { ListItem } from '#/ui/ListItem';
import { DurationPickerModal } from '#/ui/pickers/DurationPickerModal';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { Fonts } from '#/ui/theme/typography';

interface DurationViewProps {
  text: string;
  /** In milliseconds. */
  value: number;
  icon: ReactNode;
  onChoose(value: number): void;
  style?: StyleProp<ViewStyle>;
}

/** A press opens a keypad to change the duration. */
export function DurationView({ text, value, icon, onChoose, style }: DurationViewProps) {
  const [styles] = useTheme(sheet);
  const [isOpen, setIsOpen] = useState(false);
  return (
    <View style={style}>
      <Label secondary text={text} style={styles.label} />
      <ListItem
        hint={text}
        icon={icon}
        label={getTransitionDurationTime(value)}
        labelStyle={styles.time}
        style={styles.button}
        onPress={() => setIsOpen(true)}
      />
      {isOpen && (
        <DurationPickerModal
          isVisible
          duration={value}
          headerElement={<Label text={text} style={styles.header} />}
          onBackdropPress={() => setIsOpen(false)}
          handleSubmit={(duration) => {
            onChoose(duration);
            setIsOpen(false);
          }}
        />
      )}
    </View>
  );
}

const sheet = createThemedStyles(({ brightness, size }) => ({
  label: { marginBottom: size.s },
  button: { padding: size.m, borderRadius: size.m, backgroundColor: brightness },
  time: { ...Fonts.placeholder, paddingRight: 0, fontVariant: ['tabular-nums'] },
  header: { textAlign: 'center', marginBottom: size.m },
}));
