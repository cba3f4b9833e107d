import { useIsFocused } from '@react-navigation/native';
import { useEffect } from 'react';
import { useIsRemoved } from '#/devices/useIsRemoved';

/**
 * Calls `forget` when a device of an open form is removed from the home, so that the form doesn't save it. While an
 * editor covers the form, the call waits until the editor has closed.
 */
export function useRemovedDevices(
  deviceIds: readonly string[],
  forget: (localDeviceId: string) => void,
): void {
  const isGone = useIsRemoved();
  const gone = useIsFocused() ? deviceIds.find(isGone) : undefined;
  useEffect(() => {
    if (gone !== undefined) forget(gone);
  });
}
