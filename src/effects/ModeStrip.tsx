import { useTranslation } from 'react-i18next';
import { type StyleProp, View, type ViewStyle } from 'react-native';
import { Touchable } from '#/ui/Touchable';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { runningModes } from './runningModeInfo';

interface ModeStripProps {
  chosen: number | undefined;
  onChoose(runningMode: number): void;
  style?: StyleProp<ViewStyle>;
}

/** Buttons for choosing the running mode of an air purifier in a scenario or schedule. */
export function ModeStrip({ chosen, onChoose, style }: ModeStripProps) {
  const { t } = useTranslation();
  const [styles, { button, text }] = useTheme(sheet);
  return (
    <View style={[styles.strip, style]}>
      {runningModes.map(({ mode, icon: Icon }, index) => (
        <Touchable
          key={mode}
          accessibilityLabel={t(`air_puvra:running_modes:${mode}`)}
          selected={mode === chosen}
          onPress={() => onChoose(mode)}
          style={[
            styles.mode,
            index < runningModes.length - 1 && styles.line,
            mode === chosen && styles.chosen,
          ]}
        >
          <Icon size={28} iconColor={mode === chosen ? button.text : text} />
        </Touchable>
      ))}
    </View>
  );
}

const sheet = createThemedStyles(({ brightness, primary }) => ({
  strip: { flexDirection: 'row', height: 48, borderTopWidth: 1, borderTopColor: brightness },
  mode: { flex: 1, alignItems: 'center', justifyContent: 'center' },
  line: { borderRightWidth: 1, borderRightColor: brightness },
  chosen: { backgroundColor: primary },
}));
