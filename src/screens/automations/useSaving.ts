import { StackActions, useNavigation } from '@react-navigation/native';
import { useRef, useState } from 'react';
import { saySaved } from '#/ui/saySaved';
import { type Refusal, showAutomationFailure } from './showAutomationFailure';

/** Saves what a form holds, once at a time: the form closes when the cloud has accepted it, else it stays. */
export function useSaving(known: readonly Refusal[]) {
  const navigation = useNavigation();
  const isRunning = useRef(false);
  const [isSaving, setIsSaving] = useState(false);

  const run = async (save: () => Promise<void>, reasons = known): Promise<void> => {
    if (isRunning.current) return;
    isRunning.current = true;
    setIsSaving(true);
    try {
      await save();
      saySaved();
      // The user may have closed the form meanwhile, and opened something else.
      if (navigation.isFocused()) navigation.dispatch(StackActions.popToTop());
    } catch (failure) {
      showAutomationFailure(failure, reasons);
    }
    isRunning.current = false;
    setIsSaving(false);
  };
  return { run, isSaving };
}
