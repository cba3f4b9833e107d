import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import type { EffectStep } from '#/devices/effects/effectCommands';
import {
  DurationTimeIcon,
  RGBIcon,
  SwitchColorWheel,
  SwitchTemperatureSlider,
  TransitionTimeIcon,
} from '#/icons';
import { AnimatedIcon } from '#/ui/AnimatedIcon';
import { Label } from '#/ui/Label';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { ColorWheelView } from './ColorWheelView';
import { DurationView } from './DurationView';
import { type EffectFamilies, hasColors, hasWhites } from './effectSteps';
import { HexInput } from './HexInput';
import { type ColorViewProps, RGBView } from './RGBView';
import { TemperatureView } from './TemperatureView';

const OPEN_ITEM_HEIGHT = 278;

const views = {
  rgb: { View: RGBView, Icon: RGBIcon, name: 'spoken:rgb' },
  colorWheel: { View: ColorWheelView, Icon: SwitchColorWheel, name: 'spoken:color_wheel' },
  temperature: { View: TemperatureView, Icon: SwitchTemperatureSlider, name: 'spoken:colors:white' },
};
type Mode = keyof typeof views;

interface EffectItemBodyProps extends ColorViewProps {
  step: EffectStep;
  families: EffectFamilies;
  onChange(change: Partial<EffectStep>): void;
}

export function EffectItemBody({ step, families, onChange, ...colors }: EffectItemBodyProps) {
  const { t } = useTranslation();
  const [styles, { text, primary, button }] = useTheme(sheet);
  const [mode, setMode] = useState<Mode>(families.cwww ? 'temperature' : 'rgb');
  const modes: Mode[] = [
    ...(hasColors(families) ? (['rgb', 'colorWheel'] as const) : []),
    ...(hasWhites(families) ? (['temperature'] as const) : []),
  ];
  const { View: ColorView } = views[mode];

  return (
    <View style={styles.body}>
      <View style={styles.modes}>
        {mode !== 'temperature' && (
          <View style={styles.hex}>
            <Label secondary text="HEX" />
            <HexInput color={colors.shown} onChoose={colors.onChoose} />
          </View>
        )}
        {modes.map((name) => {
          const { Icon, name: label } = views[name];
          return (
            <AnimatedIcon
              key={name}
              accessibilityLabel={t(label)}
              selected={name === mode}
              onPress={() => setMode(name)}
              containerStyle={[styles.mode, name === mode && { borderColor: text }]}
            >
              <Icon size={32} iconColor={button.text} backgroundColor={primary} />
            </AnimatedIcon>
          );
        })}
      </View>
      <View style={styles.view}>
        <ColorView {...colors} />
      </View>
      <View style={styles.times}>
        <DurationView
          text={t('effect:duration_input_label')}
          value={step.duration}
          icon={<DurationTimeIcon size={18} iconColor={text} />}
          onChoose={(duration) => onChange({ duration })}
          style={styles.time}
        />
        <DurationView
          text={t('effect:transition_input_label')}
          value={step.transition}
          icon={<TransitionTimeIcon size={18} iconColor={text} />}
          onChoose={(transition) => onChange({ transition })}
          style={styles.time}
        />
      </View>
    </View>
  );
}

const sheet = createThemedStyles(({ size }) => ({
  body: { height: OPEN_ITEM_HEIGHT, paddingHorizontal: size.m, paddingBottom: size.m },
  modes: { height: 48, flexDirection: 'row', alignItems: 'center', justifyContent: 'flex-end', gap: size.s },
  mode: { padding: 2, borderWidth: 2, borderRadius: 20, borderColor: 'transparent' },
  hex: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: size.m },
  view: { flex: 1, justifyContent: 'center' },
  times: { flexDirection: 'row', gap: size.m },
  time: { flex: 1 },
}));
