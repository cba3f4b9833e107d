import { useIsFocused } from '@react-navigation/native';
import { useEffect, useState } from 'react';
import { useSelector } from 'react-redux';
import { getDevices } from '#/devices/devicesSlice';

/**
 * Tells a form which of its devices left the home while it was open, also through another phone, so
 * that it saves none of them. A form with an editor over it hears of them once the editor has closed.
 * What this app never knew is not among them: another phone may know it.
 */
export function useGoneDevices(names: readonly string[], forget: (localDeviceId: string) => void): void {
  const devices = useSelector(getDevices);
  const [known] = useState(devices);
  const isFocused = useIsFocused();
  const gone = isFocused ? names.find((id) => id in known && !(id in devices)) : undefined;
  useEffect(() => {
    if (gone !== undefined) forget(gone);
  });
}
