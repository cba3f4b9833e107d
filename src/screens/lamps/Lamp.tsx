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
import { type Soon, useEffectStart } from './effectStart';

/** One lamp, or several as if they were one: what a widget shows of it, and its controls. */
export interface Lamp {
  mode: LampColorMode;
  productIds: readonly string[];
  /** The lamps are still taking a change. */
  isBusy: boolean;
  /** The next change is the first one of a tab. */
  openTab(): void;

  wheel(): ReactElement;
  color(color: NamedColor): ReactElement;
  temperatures(): ReactElement;
  temperature(temperature: TemperaturePreset): ReactElement;
  brightness(mode: LampColorMode): ReactElement;
  presets(type: LampPresetMode, containerStyle: StyleProp<ViewStyle>): ReactElement;
  effect(effect: Effect): ReactElement;
}

/**
 * A lamp's first new colour or white sets its mode and ends its effect. The mode and the scenes of a
 * purifier are its fan's: nothing counts the changes of its light.
 */
function useFirstChange(devices: readonly DeviceRef[]) {
  const [counter, setCounter] = useState(1);
  const isPurifier = devices.every(({ productId }) => getDeviceTypeId(productId) === DeviceTypes.PQ3);
  return { changes: isPurifier ? {} : { counter, setCounter }, openTab: () => setCounter(1) };
}

export function useLamp(entity: DeviceRecord, soon: Soon): Lamp {
  const { localDeviceId, productId } = entity;
  const { changes, openTab } = useFirstChange([entity]);
  const [mode] = useDeviceMode(localDeviceId);
  const activeScene = useDeviceStateSelector(localDeviceId, ActiveSceneTraitId);
  const control = useEffectControl(localDeviceId);
  const play = useEffectStart({ soon, control, mode, activeScene });
  const lamp = { localDeviceId, ...changes };
  return {
    mode: useLastingMode(mode, activeScene),
    productIds: [productId],
    isBusy: false,
    openTab,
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

/** An effect that the lamp plays is one to its end, also when the user has removed it meanwhile. */
function useLastingMode(mode: LampColorMode, activeScene: unknown): LampColorMode {
  const effect = useRef<unknown>(undefined);
  useEffect(() => {
    if (mode === LampColorMode.SCENE) effect.current = activeScene;
  }, [mode, activeScene]);
  const isEffect = activeScene !== undefined && activeScene === effect.current;
  return mode === LampColorMode.CMD && isEffect ? LampColorMode.SCENE : mode;
}

export function useLampGroup(entity: DeviceGroup | Room, soon: Soon): Lamp {
  const { id } = entity;
  const devices = getTargets(entity);
  const { changes: firstChange, openTab } = useFirstChange(devices);
  const [isEditing, setIsEditing] = useIsEditing();
  const mode = useGroupDeviceMode(id);
  const [activeScene] = useDeviceGroupStateSelector(id, ActiveSceneTraitId);
  const play = useEffectStart({ soon, control: useGroupEffectControl(id), mode, activeScene });
  const changes = { ...firstChange, setIsEditing };
  const group = { deviceGroupId: id, ...changes };
  return {
    mode,
    productIds: devices.map(({ productId }) => productId),
    isBusy: isEditing && devices.length > 0,
    openTab,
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

/** Several changes may be under way; each one says when it begins and when it is over. */
export function useIsEditing(): [isEditing: boolean, setIsEditing: (isEditing: boolean) => void] {
  const [changes, setChanges] = useState(0);
  const setIsEditing = useCallback(
    (isEditing: boolean) => setChanges((count) => count + (isEditing ? 1 : -1)),
    [],
  );
  return [changes > 0, setIsEditing];
}
