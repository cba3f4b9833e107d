import type { ReactElement } from 'react';
import { View } from 'react-native';
import { lampDualThemedStyles } from '#/control/lamps/lampDualThemedStyles';
import { LampPresetMode } from '#/control/lamps/presetsSlice';
import { LampColorMode } from '#/devices/lampColorMode';
import { AirQualityIcon } from '#/icons';
import { Box } from '#/ui/Box';
import { ListItem } from '#/ui/ListItem';
import { Toggle } from '#/ui/Toggle';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import type { Lamp } from '../../lamps/Lamp';
import { LampFrame } from '../../lamps/LampFrame';

interface LightTabProps {
  /** The label of the switch between the air quality display and manual control of the light. */
  label: string;
  isOn: boolean;
  onChange(): void;
  /** The air quality display. Missing while the user controls the light manually. */
  airQuality?: ReactElement;
  power: ReactElement;
  lamp: Lamp;
}

export function LightTab({ label, isOn, onChange, airQuality, power, lamp }: LightTabProps) {
  const [styles, { text }] = useTheme(sheet);
  const [lampStyles] = useTheme(lampDualThemedStyles);
  return (
    <View style={styles.column}>
      <ListItem
        label={label}
        labelNumberOfLines={2}
        icon={<AirQualityIcon iconColor={text} />}
        rightElement={<Toggle value={isOn} onChange={onChange} />}
      />
      <Box style={styles.light}>
        {airQuality ?? (
          <LampFrame lamp={lamp}>
            <View style={styles.power}>{power}</View>
            <View style={lampStyles.centerColorPicker}>{lamp.wheel()}</View>
            <View style={lampStyles.brightnessContainer}>{lamp.brightness(LampColorMode.RGB)}</View>
            {lamp.presets(LampPresetMode.COLOR, styles.presets)}
          </LampFrame>
        )}
      </Box>
    </View>
  );
}

const sheet = createThemedStyles(({ size }) => ({
  column: { gap: size.l, marginBottom: size.l },
  light: { flexDirection: 'column' },
  power: { alignSelf: 'flex-end' },
  presets: { marginTop: size.xl },
}));
