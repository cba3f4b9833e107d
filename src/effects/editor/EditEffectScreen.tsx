import { type RouteProp, useNavigation, useRoute } from '@react-navigation/native';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useApi } from '#/communication/cloud/api/ApiProvider';
import type { AppScreens } from '#/core/navigation/navigation';
import type { ModalRoute } from '#/core/navigation/routes';
import { getState } from '#/core/store/storeAccess';
import type { Effect } from '#/devices/effects/effect';
import { effectActions, getEffectById, getFreeEffectId } from '#/devices/effects/effectsSlice';
import { soundPlayer } from '#/platform/soundPlayer';
import { natureSoundPlayer } from '#/ui/sounds/natureSoundPlayer';
import { useUserTask } from '#/ui/useUserTask';
import { useEffectControl, useGroupEffectControl } from '../playing/useEffectControl';
import { useEffectChange } from '../useEffectChange';
import { type EditedEffect, EffectFormView } from './EffectFormView';
import { EffectProvider } from './EffectProvider';

export function EditEffectScreen() {
  const { t } = useTranslation();
  const navigation = useNavigation();
  const { params } = useRoute<RouteProp<AppScreens, typeof ModalRoute.EDIT_EFFECT>>();
  const { effectId, localDeviceId, deviceGroupId } = params;
  // As it was when the screen opened: that is what the user has changed.
  const [stored] = useState((): Partial<Effect> => getEffectById(effectId)(getState()) ?? {});
  const { saveEffects } = useApi();
  const changeEffects = useEffectChange();
  const playOnDevice = useEffectControl(localDeviceId);
  const playOnGroup = useGroupEffectControl(deviceGroupId);

  /** One at a time: each would store the list without what the other has changed. */
  const { run, isBusy } = useUserTask(async (change: () => Promise<boolean>) => {
    // The user may have left the screen by then.
    if ((await change()) && navigation.isFocused()) navigation.goBack();
  });

  const save = async (edited: EditedEffect) => {
    const effect = { ...edited, id: effectId };
    const isSaved = await changeEffects((effects) => {
      // Another phone may have deleted it meanwhile: what the user has made here counts.
      const isThere = effects.some(({ id }) => id === effectId);
      const list = isThere
        ? effects.map((other) => (other.id === effectId ? { ...other, ...effect } : other))
        : [...effects, effect];
      const action = isThere ? effectActions.updateEffect(effect) : effectActions.addEffect(effect);
      return { save: () => saveEffects(list), action };
    });
    if (!isSaved) return false;
    if (!effect.sound) void natureSoundPlayer.stopPlayback();
    void playOnDevice?.(effect);
    void playOnGroup?.(effect);
    return true;
  };

  const remove = async () => {
    const isRemoved = await changeEffects((effects) => ({
      save: () => saveEffects(effects.filter(({ id }) => id !== effectId)),
      action: effectActions.deleteEffect(effectId),
    }));
    const { activeTrack } = soundPlayer.getState();
    if (isRemoved && activeTrack && activeTrack.id === String(stored.sound?.id))
      void natureSoundPlayer.stopPlayback();
    return isRemoved;
  };

  const double = async (edited: EditedEffect) => {
    const isSaved = await changeEffects((effects) => {
      const copy = { ...edited, id: getFreeEffectId(effects), label: `${edited.label} copy`.trim() };
      return { save: () => saveEffects([...effects, copy]), action: effectActions.addEffect(copy) };
    });
    if (isSaved && !edited.sound) void natureSoundPlayer.stopPlayback();
    return isSaved;
  };

  return (
    <EffectProvider effectId={effectId} initialValues={stored}>
      <EffectFormView
        initialValues={stored}
        headline={t('effect:subtitle_edit')}
        isSaving={isBusy}
        onSave={(effect) => run(() => save(effect))}
        onRemove={() => run(remove)}
        onDouble={(effect) => run(() => double(effect))}
      />
    </EffectProvider>
  );
}
