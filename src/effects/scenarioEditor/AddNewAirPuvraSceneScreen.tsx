import { useNavigation } from '@react-navigation/native';
import { useUserTask } from '#/ui/useUserTask';
import type { EditedEffect } from '../mergeEffect';
import { useEffectChange } from '../useEffectChange';
import { useNewEffect } from '../useNewEffect';
import { AirPuvraSceneFormView } from './AirPuvraSceneFormView';
import { AirpuvraScenarioProvider } from './AirpuvraScenarioProvider';

export function AddNewAirPuvraSceneScreen() {
  const navigation = useNavigation();
  const changeEffects = useEffectChange();
  const createScenario = useNewEffect('scenarios');

  const { run: save, isBusy } = useUserTask(async (edited: EditedEffect) => {
    const isSaved = await changeEffects((effects) => {
      const scenarios = effects.filter(({ air_purifier }) => air_purifier);
      return createScenario(edited, scenarios, effects);
    });
    // The user may have left the screen in the meantime.
    if (isSaved && navigation.isFocused()) navigation.goBack();
  });

  return (
    <AirpuvraScenarioProvider>
      <AirPuvraSceneFormView isSaving={isBusy} onSave={save} />
    </AirpuvraScenarioProvider>
  );
}
