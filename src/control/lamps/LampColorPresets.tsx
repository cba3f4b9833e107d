import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { useSelector } from 'react-redux';
import type { DeviceGroup } from '#/devices/deviceGroupsSlice';
import type { DeviceRecord } from '#/devices/devicesSlice';
import type { Room } from '#/devices/roomsSlice';
import { ColorPresets } from './ColorPresets';
import { ColorPresetsGroup } from './ColorPresetsGroup';
import type { ChangeCounter, PresetCircleProps } from './presetCircle';
import { getPresetByType, type LampPresetMode } from './presetsSlice';

interface PresetRowProps extends ChangeCounter {
  /** Temperatures unless told otherwise. */
  type?: LampPresetMode;
  containerStyle?: StyleProp<ViewStyle>;
}

interface LampColorPresetsProps extends PresetRowProps {
  entity: DeviceRecord;
}

/** The presets to choose from for one lamp. */
export const LampColorPresets = ({ entity: { localDeviceId }, ...row }: LampColorPresetsProps) => (
  <PresetRow {...row}>
    {(preset) => <ColorPresets key={preset.presetIndex} localDeviceId={localDeviceId} {...preset} />}
  </PresetRow>
);

interface LampColorPresetsGroupProps extends PresetRowProps {
  entity: DeviceGroup | Room;
  setIsEditing?(isEditing: boolean): void;
}

/** The same for all lamps of a group or room. */
export const LampColorPresetsGroup = ({ entity, setIsEditing, ...row }: LampColorPresetsGroupProps) => (
  <PresetRow {...row}>
    {(preset) => (
      <ColorPresetsGroup
        key={preset.presetIndex}
        entityId={entity.id}
        setIsEditing={setIsEditing}
        {...preset}
      />
    )}
  </PresetRow>
);

interface PresetCirclesProps extends PresetRowProps {
  children(preset: PresetCircleProps): ReactNode;
}

function PresetRow({ type, counter, setCounter, containerStyle, children: draw }: PresetCirclesProps) {
  const { t } = useTranslation();
  const presets = useSelector(getPresetByType(type));
  return (
    <View style={[styles.row, containerStyle]}>
      {presets.map((preset, presetIndex) => {
        const name = preset.temperature
          ? `${preset.temperature} K`
          : `${t('device:color')} ${presetIndex + 1}`;
        return draw({ ...preset, presetIndex, name, counter, setCounter });
      })}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-evenly' },
});
