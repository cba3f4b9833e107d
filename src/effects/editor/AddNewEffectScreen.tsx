import { type RouteProp, useNavigation, useRoute } from '@react-navigation/native';
import { useTranslation } from 'react-i18next';
import type { AppScreens } from '#/core/navigation/navigation';
import type { ModalRoute } from '#/core/navigation/routes';
import { useUserTask } from '#/ui/useUserTask';
import type { EditedEffect } from '../mergeEffect';
import { useEffectChange } from '../useEffectChange';
import { useNewEffect } from '../useNewEffect';
import { EffectFormView } from './EffectFormView';
import { EffectProvider } from './EffectProvider';
import type { EffectFamilies } from './effectSteps';

declare module '#/core/navigation/navigation' {
  interface ScreenParams {
    [ModalRoute.ADD_EFFECT]: EffectFamilies;
  }
}

export function AddNewEffectScreen() {
  const { t } = useTranslation();
  const navigation = useNavigation();
  const { params } = useRoute<RouteProp<AppScreens, typeof ModalRoute.ADD_EFFECT>>();
  const changeEffects = useEffectChange();
  const createEffect = useNewEffect('effects');

  const { run: save, isBusy } = useUserTask(async (edited: EditedEffect) => {
    const isSaved = await changeEffects((effects) => createEffect(edited, effects, effects));
    // The user may have left the screen in the meantime.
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
