import { type RouteProp, useNavigation, useRoute } from '@react-navigation/native';
import { useTranslation } from 'react-i18next';
import { useApi } from '#/communication/cloud/api/ApiProvider';
import { getDuplicatedLabelListLength } from '#/core/duplicateNames';
import type { AppScreens } from '#/core/navigation/navigation';
import type { ModalRoute } from '#/core/navigation/routes';
import { effectActions, getFreeEffectId } from '#/devices/effects/effectsSlice';
import { useUserTask } from '#/ui/useUserTask';
import { useEffectChange } from '../useEffectChange';
import { type EditedEffect, EffectFormView } from './EffectFormView';
import { EffectProvider } from './EffectProvider';
import type { EffectFamilies } from './effectSteps';

declare module '#/core/navigation/navigation' {
  interface ScreenParams {
    /** The kind of lamps that the effect is for. */
    [ModalRoute.ADD_EFFECT]: EffectFamilies;
  }
}

export function AddNewEffectScreen() {
  const { t } = useTranslation();
  const navigation = useNavigation();
  const { params } = useRoute<RouteProp<AppScreens, typeof ModalRoute.ADD_EFFECT>>();
  const { saveEffects } = useApi();
  const changeEffects = useEffectChange();

  const { run: save, isBusy } = useUserTask(async (edited: EditedEffect) => {
    const isSaved = await changeEffects((effects) => {
      const hasNamesake = getDuplicatedLabelListLength(effects, edited) > 0;
      const label = hasNamesake ? `${edited.label} copy` : edited.label;
      const effect = { ...edited, label, id: getFreeEffectId(effects) };
      return { save: () => saveEffects([...effects, effect]), action: effectActions.addEffect(effect) };
    });
    // The user may have left the screen by now.
    if (isSaved && navigation.isFocused()) navigation.goBack();
  });

  return (
    <EffectProvider initialValues={params}>
      <EffectFormView
        initialValues={params}
        headline={t('effect:subtitle_add')}
        isSaving={isBusy}
        onSave={save}
      />
    </EffectProvider>
  );
}
