import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { useSelector } from 'react-redux';
import { rgbToHex } from '#/core/colors/colorTexts';
import { getHueAndSaturation } from '#/core/colors/hsv';
import type { DeviceGroup } from '#/devices/deviceGroupsSlice';
import type { DeviceRecord } from '#/devices/devicesSlice';
import type { Room } from '#/devices/roomsSlice';
import { ColorPresets } from './ColorPresets';
import { ColorPresetsGroup } from './ColorPresetsGroup';
import type { ChangeCounter, GroupChanges } from './changeCounter';
import { describeColor } from './describeColor';
import type { PresetCircleProps } from './presetCircle';
import { getPresetByType, type LampPresetMode } from './presetsSlice';

interface PresetRowProps {
  /** Which presets to show. By default, those for temperatures. */
  type?: LampPresetMode;
  containerStyle?: StyleProp<ViewStyle>;
}

interface LampColorPresetsProps extends PresetRowProps, ChangeCounter {
  entity: DeviceRecord;
}

export const LampColorPresets = ({ entity, type, containerStyle, ...changes }: LampColorPresetsProps) => (
  <PresetRow type={type} containerStyle={containerStyle}>
    {(preset) => (
      <ColorPresets key={preset.presetIndex} localDeviceId={entity.localDeviceId} {...preset} {...changes} />
    )}
  </PresetRow>
);

interface LampColorPresetsGroupProps extends PresetRowProps, GroupChanges {
  entity: DeviceGroup | Room;
}

export const LampColorPresetsGroup = (props: LampColorPresetsGroupProps) => {
  const { entity, type, containerStyle, ...changes } = props;
  return (
    <PresetRow type={type} containerStyle={containerStyle}>
      {(preset) => (
        <ColorPresetsGroup key={preset.presetIndex} entityId={entity.id} {...preset} {...changes} />
      )}
    </PresetRow>
  );
};

interface PresetCirclesProps extends PresetRowProps {
  children(preset: PresetCircleProps): ReactNode;
}

function PresetRow({ type, containerStyle, children: draw }: PresetCirclesProps) {
  const { t } = useTranslation();
  const presets = useSelector(getPresetByType(type));
  return (
    <View style={[styles.row, containerStyle]}>
      {presets.map((preset, presetIndex) => {
        const { color, temperature } = preset;
        const { hue, saturation } = getHueAndSaturation(rgbToHex(color, ''));
        const name = temperature ? `${temperature} K` : describeColor(hue, saturation, t);
        return draw({ ...preset, presetIndex, name });
      })}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-evenly' },
});
