import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { navigationRef } from '#/core/navigation/navigation';
import { modalScreens } from './screens';

/** By then a form has slid away. */
const SHIELD_MS = 300;

const countForms = () =>
  navigationRef.getRootState()?.routes.filter(({ name }) => Object.hasOwn(modalScreens, name)).length ?? 0;

/**
 * Lies over the app while a form slides away. The second of two quick taps on "Save" was meant for the
 * form, and would press whatever comes to light below it.
 */
export function ClosingShield() {
  const [isUp, setIsUp] = useState(false);
  useEffect(() => {
    let open = countForms();
    let timer: ReturnType<typeof setTimeout> | undefined;
    const stop = navigationRef.addListener('state', () => {
      const before = open;
      open = countForms();
      if (open >= before) return;
      clearTimeout(timer);
      setIsUp(true);
      timer = setTimeout(() => setIsUp(false), SHIELD_MS);
    });
    return () => {
      stop();
      clearTimeout(timer);
    };
  }, []);
  return isUp && <View style={StyleSheet.absoluteFill} />;
}
