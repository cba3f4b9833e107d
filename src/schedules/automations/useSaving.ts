import { useNavigation } from '@react-navigation/native';
import { useRef, useState } from 'react';
import { type Outcome, sayDone } from '#/ui/sayDone';
import { useLeavingForm } from '../useLeavingForm';
import { type Refusal, showAutomationFailure } from './showAutomationFailure';

/** Saves what a form holds, once at a time: the form closes when the cloud has accepted it, else it stays. */
export function useSaving(known: readonly Refusal[]) {
  const navigation = useNavigation();
  const leaveForm = useLeavingForm();
  const isRunning = useRef(false);
  const [isSaving, setIsSaving] = useState(false);

  const run = async (save: () => Promise<void>, outcome: Outcome = 'saved'): Promise<void> => {
    if (isRunning.current) return;
    isRunning.current = true;
    setIsSaving(true);
    try {
      await save();
      sayDone(outcome);
      // The user may have closed the form meanwhile, and opened something else.
      if (navigation.isFocused()) leaveForm();
    } catch (failure) {
      showAutomationFailure(failure, outcome === 'saved' ? known : []);
    }
    isRunning.current = false;
    setIsSaving(false);
  };
  return { run, isSaving };
}
