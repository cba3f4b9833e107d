import { useNavigation } from '@react-navigation/native';
import { useApi } from '#/communication/cloud/api/ApiProvider';
import { getDuplicatedLabelListLength } from '#/core/duplicateNames';
import { effectActions, getFreeEffectId } from '#/devices/effects/effectsSlice';
import { useUserTask } from '#/ui/useUserTask';
import { useEffectChange } from '../useEffectChange';
import { AirPuvraSceneFormView, type EditedScenario } from './AirPuvraSceneFormView';
import { AirpuvraScenarioProvider } from './AirpuvraScenarioProvider';

export function AddNewAirPuvraSceneScreen() {
  const navigation = useNavigation();
  const { addUpdateEffects } = useApi();
  const changeEffects = useEffectChange();

  const { run: save, isBusy } = useUserTask(async (edited: EditedScenario) => {
    const isSaved = await changeEffects((effects) => {
      const scenarios = effects.filter(({ air_purifier }) => air_purifier);
      const hasNamesake = getDuplicatedLabelListLength(scenarios, edited) > 0;
      const label = hasNamesake ? `${edited.label} copy` : edited.label;
      const scenario = { ...edited, label, id: getFreeEffectId(effects, true) };
      return { save: () => addUpdateEffects([scenario]), action: effectActions.addEffect(scenario) };
    });
    // The user may have left the screen by now.
    if (isSaved && navigation.isFocused()) navigation.goBack();
  });

  return (
    <AirpuvraScenarioProvider>
      <AirPuvraSceneFormView isSaving={isBusy} onSave={save} />
    </AirpuvraScenarioProvider>
  );
}
