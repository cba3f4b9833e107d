import { useNavigation } from '@react-navigation/native';
import { useRef, useState } from 'react';
import { announceOutcome, type Outcome } from '#/ui/announceOutcome';
import { useCloseForm } from '../useCloseForm';
import { type Refusal, showAutomationFailure } from './showAutomationFailure';

/** Saves or removes an automation, one request at a time. The form closes only if the cloud accepts the change. */
export function useSaving(known: readonly Refusal[]) {
  const navigation = useNavigation();
  const closeForm = useCloseForm();
  const isRunning = useRef(false);
  const [isSaving, setIsSaving] = useState(false);

  const run = async (save: () => Promise<void>, outcome: Outcome = 'saved'): Promise<void> => {
    if (isRunning.current) return;
    isRunning.current = true;
    setIsSaving(true);
    try {
      await save();
      announceOutcome(outcome);
      // In the meantime, the user may have closed the form and opened another screen.
      if (navigation.isFocused()) closeForm();
    } catch (failure) {
      showAutomationFailure(failure, outcome === 'saved' ? known : []);
    }
    isRunning.current = false;
    setIsSaving(false);
  };
  return { run, isSaving };
}
