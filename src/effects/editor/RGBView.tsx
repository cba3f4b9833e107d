import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import type { RGBColor } from '#/core/colors/colors';
import { rgbToHex } from '#/core/colors/colorTexts';
import { clamp } from '#/core/numbers';
import { BasicSlider } from '#/ui/BasicSlider';
import { Label } from '#/ui/Label';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { Fonts } from '#/ui/theme/typography';
import { ChannelInput } from './ChannelInput';
import { MAXIMUM_RGB_VALUE, type ShownChannels } from './effectSteps';

export interface ColorViewProps {
  shown: ShownChannels;
  /** Called while a slider is being moved, to show the new value. Only `onChoose` changes the effect. */
  onMove(change: Partial<ShownChannels>): void;
  onChoose(change: Partial<ShownChannels>): void;
}

const channels = [
  ['R', 'red'],
  ['G', 'green'],
  ['B', 'blue'],
] as const;

export const RGBView = (props: ColorViewProps) => (
  <View>
    {channels.map(([label, channel]) => (
      <ChannelRow key={channel} label={label} channel={channel} {...props} />
    ))}
  </View>
);

interface ChannelRowProps extends ColorViewProps {
  label: string;
  channel: keyof RGBColor;
}

function ChannelRow({ label, channel, shown, onMove, onChoose }: ChannelRowProps) {
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  const name = t(`spoken:colors:${channel}`);
  const colorAt = (value: number): string => rgbToHex({ ...pickColor(shown), [channel]: value });
  return (
    <View style={styles.row}>
      <Label text={label} style={styles.label} />
      <BasicSlider
        accessibilityLabel={name}
        value={shown[channel]}
        maximumValue={MAXIMUM_RGB_VALUE}
        step={1}
        allowTouchTrack
        thumbTintColor={colorAt(shown[channel])}
        linearBackgroundColors={[colorAt(0), colorAt(MAXIMUM_RGB_VALUE)]}
        onValueChange={(value) => onMove({ [channel]: value })}
        onSlidingComplete={(value) => onChoose({ [channel]: value })}
        style={styles.slider}
      />
      <ChannelInput
        accessibilityLabel={name}
        inputMode="numeric"
        value={String(shown[channel])}
        onChangeText={(text) => onChoose({ [channel]: readChannel(text) })}
        style={styles.input}
      />
    </View>
  );
}

const pickColor = ({ red, green, blue }: RGBColor): RGBColor => ({ red, green, blue });

/**
 * Reads the number at the start of a text, and ignores what follows, such as a comma. Empty text counts as 0, and text
 * that starts with anything else as the maximum.
 */
function readChannel(text: string): number {
  const value = text.trim() ? Number.parseInt(text, 10) : 0;
  return Number.isNaN(value) ? MAXIMUM_RGB_VALUE : clamp(value, 0, MAXIMUM_RGB_VALUE);
}

const sheet = createThemedStyles(({ size }) => ({
  row: { height: 44, flexDirection: 'row', alignItems: 'center', gap: size.m },
  label: { ...Fonts.placeholder, width: 12 },
  slider: { flex: 1 },
  input: { width: 52 },
}));
