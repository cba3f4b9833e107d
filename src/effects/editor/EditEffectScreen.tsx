import { type RouteProp, useNavigation, useRoute } from '@react-navigation/native';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useDevicesState } from '#/control/deviceStateContext';
import { getEntity } from '#/control/groups/groupMembers';
import type { AppScreens } from '#/core/navigation/navigation';
import type { ModalRoute } from '#/core/navigation/routes';
import { getState } from '#/core/store/storeAccess';
import { holdsDevice } from '#/devices/deviceRef';
import type { Effect } from '#/devices/effects/effect';
import { getEffectById } from '#/devices/effects/effectsSlice';
import { soundPlayer } from '#/platform/soundPlayer';
import { natureSoundPlayer } from '#/ui/sounds/natureSoundPlayer';
import { useUserTask } from '#/ui/useUserTask';
import { type EditedEffect, mergeEffect } from '../mergeEffect';
import { findPlayers } from '../playing/findPlayers';
import { playEffect } from '../playing/playEffect';
import { useEffectControl, useGroupEffectControl } from '../playing/useEffectControl';
import { useEffectChange } from '../useEffectChange';
import { useNewEffect } from '../useNewEffect';
import { EffectFormView } from './EffectFormView';
import { EffectProvider } from './EffectProvider';

export function EditEffectScreen() {
  const { t } = useTranslation();
  const navigation = useNavigation();
  const { params } = useRoute<RouteProp<AppScreens, typeof ModalRoute.EDIT_EFFECT>>();
  const { effectId, localDeviceId, deviceGroupId } = params;
  // The effect as it was when the screen opened, to find out what the user has changed.
  const [stored] = useState((): Partial<Effect> => getEffectById(effectId)(getState()) ?? {});
  const changeEffects = useEffectChange();
  const createEffect = useNewEffect('effects');
  const playOnDevice = useEffectControl(localDeviceId);
  const playOnGroup = useGroupEffectControl(deviceGroupId);
  const operations = useDevicesState();

  const { run, isBusy } = useUserTask(async (change: () => Promise<boolean>) => {
    // The user may have left the screen in the meantime.
    if ((await change()) && navigation.isFocused()) navigation.goBack();
  });

  const save = async (edited: EditedEffect, opened: EditedEffect) => {
    let effect = { ...edited, id: effectId };
    const isSaved = await changeEffects((effects) => {
      effect = mergeEffect(effectId, opened, edited, effects);
      return effect;
    });
    if (!isSaved) return false;
    if (!effect.sound) void natureSoundPlayer.stopPlayback();
    void playOnDevice?.(effect);
    void playOnGroup?.(effect);
    if (edited.commands !== opened.commands) updateOtherPlayers(effect);
    return true;
  };

  /**
   * Sends the changed effect to all lamps that are playing it, because the app already shows them in the new colours.
   * Skips the screen's own device and group, on which `save` plays the effect anyway.
   */
  const updateOtherPlayers = (effect: Effect) => {
    const group = getEntity(deviceGroupId)(getState()) ?? { devices: [] };
    for (const id of findPlayers(effect))
      if (id !== localDeviceId && !holdsDevice(group, id)) void playEffect(id, effect, operations);
  };

  const remove = async () => {
    const isRemoved = await changeEffects(() => effectId);
    // Clears the lamps' active scene, because the app can't show the colours of an effect that no longer exists.
    if (isRemoved)
      for (const id of findPlayers({ id: effectId })) void operations.setValue(id, 'active_scene', '0');
    const { activeTrack } = soundPlayer.getState();
    if (isRemoved && activeTrack && activeTrack.id === String(stored.sound?.id))
      void natureSoundPlayer.stopPlayback();
    return isRemoved;
  };

  const duplicate = async (edited: EditedEffect) => {
    const copy = { ...edited, label: `${edited.label} copy`.trim() };
    const isSaved = await changeEffects((effects) => createEffect(copy, [], effects));
    if (isSaved && !edited.sound) void natureSoundPlayer.stopPlayback();
    return isSaved;
  };

  return (
    <EffectProvider effectId={effectId} initialValues={stored}>
      <EffectFormView
        initialValues={stored}
        headline={t('effect:subtitle_edit')}
        isSaving={isBusy}
        onSave={(effect, opened) => run(() => save(effect, opened))}
        onRemove={() => run(remove)}
        onDouble={(effect) => run(() => duplicate(effect))}
      />
    </EffectProvider>
  );
}
