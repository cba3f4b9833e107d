import { type ReactElement, useCallback, useEffect, useRef, useState } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';
import { getTargets } from '#/control/groups/groupMembers';
import { useDeviceGroupStateSelector } from '#/control/groups/useDeviceGroupStateSelector';
import { BrightnessControl } from '#/control/lamps/BrightnessControl';
import { BrightnessGroupControl } from '#/control/lamps/BrightnessGroupControl';
import { Color, ColorControl, ColorGroup, ColorGroupControl } from '#/control/lamps/ColorControls';
import {
  ColorTemperature,
  ColorTemperatureControl,
  ColorTemperatureGroup,
  ColorTemperatureGroupControl,
} from '#/control/lamps/ColorTemperatureControls';
import { LampColorPresets, LampColorPresetsGroup } from '#/control/lamps/LampColorPresets';
import type { LampPresetMode } from '#/control/lamps/presetsSlice';
import { SceneControl, SceneGroupControl } from '#/control/lamps/SceneControls';
import { useDeviceMode } from '#/control/lamps/useDeviceMode';
import { useGroupDeviceMode } from '#/control/lamps/useGroupDeviceMode';
import { useDeviceStateSelector } from '#/control/useDeviceState';
import type { NamedColor, TemperaturePreset } from '#/core/appConfig/AppConfig';
import type { DeviceGroup } from '#/devices/deviceGroupsSlice';
import type { DeviceRef } from '#/devices/deviceRef';
import type { DeviceRecord } from '#/devices/devicesSlice';
import type { Effect } from '#/devices/effects/effect';
import { LampColorMode } from '#/devices/lampColorMode';
import { DeviceTypes } from '#/devices/products/deviceTypes';
import { getDeviceTypeId } from '#/devices/products/productConfigs/localConfigs';
import { ActiveSceneTraitId } from '#/devices/products/traitIds';
import type { Room } from '#/devices/roomsSlice';
import { useEffectControl, useGroupEffectControl } from '#/effects/playing/useEffectControl';
import { type Debounce, useEffectStart } from './effectStart';

/** The state and the controls of one lamp, or of several lamps that are controlled like one. */
export interface Lamp {
  mode: LampColorMode;
  productIds: readonly string[];
  /** Whether the lamps are still applying a change. */
  isBusy: boolean;
  /** Must be called when a tab opens, so that the next change also sets the lamp's mode. */
  onTabOpen(): void;

  wheel(): ReactElement;
  color(color: NamedColor): ReactElement;
  temperatures(): ReactElement;
  temperature(temperature: TemperaturePreset): ReactElement;
  brightness(mode: LampColorMode): ReactElement;
  presets(type: LampPresetMode, containerStyle: StyleProp<ViewStyle>): ReactElement;
  effect(effect: Effect): ReactElement;
}

/**
 * Counts the changes since a tab was opened. The first change on a tab also sets the lamp's mode and ends its effect.
 * This isn't necessary for a purifier's light, because the purifier's mode and scenes belong to its fan.
 */
function useFirstChange(devices: readonly DeviceRef[]) {
  const [counter, setCounter] = useState(1);
  const isPurifier = devices.every(({ productId }) => getDeviceTypeId(productId) === DeviceTypes.PQ3);
  return { changes: isPurifier ? {} : { counter, setCounter }, onTabOpen: () => setCounter(1) };
}

export function useLamp(entity: DeviceRecord, debounce: Debounce): Lamp {
  const { localDeviceId, productId } = entity;
  const { changes, onTabOpen } = useFirstChange([entity]);
  const [mode] = useDeviceMode(localDeviceId);
  const activeScene = useDeviceStateSelector(localDeviceId, ActiveSceneTraitId);
  const control = useEffectControl(localDeviceId);
  const play = useEffectStart({ debounce, control, mode, activeScene });
  const lamp = { localDeviceId, ...changes };
  return {
    mode: useStableMode(mode, activeScene),
    productIds: [productId],
    isBusy: false,
    onTabOpen,
    wheel: () => <Color {...lamp} />,
    color: (color) => <ColorControl key={color.id} {...lamp} color={color} />,
    temperatures: () => <ColorTemperature {...lamp} productId={productId} />,
    temperature: (white) => <ColorTemperatureControl key={white.id} {...lamp} temperature={white} />,
    brightness: (lampMode) => <BrightnessControl {...{ localDeviceId, productId, lampMode }} />,
    presets: (type, containerStyle) => <LampColorPresets {...{ entity, type, containerStyle, ...changes }} />,
    effect: (effect) => (
      <SceneControl key={effect.id} localDeviceId={localDeviceId} scene={effect} handleSceneSelect={play} />
    ),
  };
}

/** Returns the lamp's mode. If the user deletes the running effect, the mode stays "effect" until the effect ends. */
function useStableMode(mode: LampColorMode, activeScene: unknown): LampColorMode {
  const effect = useRef<unknown>(undefined);
  useEffect(() => {
    if (mode === LampColorMode.SCENE) effect.current = activeScene;
  }, [mode, activeScene]);
  const isEffect = activeScene !== undefined && activeScene === effect.current;
  return mode === LampColorMode.CMD && isEffect ? LampColorMode.SCENE : mode;
}

export function useLampGroup(entity: DeviceGroup | Room, debounce: Debounce): Lamp {
  const { id } = entity;
  const devices = getTargets(entity);
  const { changes: firstChange, onTabOpen } = useFirstChange(devices);
  const [isEditing, setIsEditing] = useIsEditing();
  const mode = useGroupDeviceMode(id);
  const [activeScene] = useDeviceGroupStateSelector(id, ActiveSceneTraitId);
  const play = useEffectStart({ debounce, control: useGroupEffectControl(id), mode, activeScene });
  const changes = { ...firstChange, setIsEditing };
  const group = { deviceGroupId: id, ...changes };
  return {
    mode,
    productIds: devices.map(({ productId }) => productId),
    isBusy: isEditing && devices.length > 0,
    onTabOpen,
    wheel: () => <ColorGroup {...group} />,
    color: (color) => <ColorGroupControl key={color.id} {...group} color={color} />,
    temperatures: () => <ColorTemperatureGroup {...group} />,
    temperature: (white) => <ColorTemperatureGroupControl key={white.id} {...group} temperature={white} />,
    brightness: (lampMode) => <BrightnessGroupControl entityId={id} lampMode={lampMode} />,
    presets: (type, containerStyle) => (
      <LampColorPresetsGroup {...{ entity, type, containerStyle, ...changes }} />
    ),
    effect: (effect) => (
      <SceneGroupControl key={effect.id} deviceGroupId={id} scene={effect} handleSceneSelect={play} />
    ),
  };
}

/** Each change has to call `setIsEditing` with true when it begins, and with false when it is over. */
export function useIsEditing(): [isEditing: boolean, setIsEditing: (isEditing: boolean) => void] {
  const [changes, setChanges] = useState(0);
  const setIsEditing = useCallback(
    (isEditing: boolean) => setChanges((count) => count + (isEditing ? 1 : -1)),
    [],
  );
  return [changes > 0, setIsEditing];
}
