import { useIsFocused } from '@react-navigation/native';
import { useEffect } from 'react';
import { useGone } from '#/devices/useGone';

/**
 * Tells a form which of its devices left the home while it was open, so that it saves none of them. A
 * form with an editor over it hears of them once the editor has closed.
 */
export function useGoneDevices(names: readonly string[], forget: (localDeviceId: string) => void): void {
  const isGone = useGone();
  const gone = useIsFocused() ? names.find(isGone) : undefined;
  useEffect(() => {
    if (gone !== undefined) forget(gone);
  });
}
