import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { navigationRef } from '#/core/navigation/navigation';
import { modalScreens } from './screens';

/** How long a closed form takes to slide away. */
const SLIDE_OUT_MS = 300;

const countForms = () =>
  navigationRef.getRootState()?.routes.filter(({ name }) => Object.hasOwn(modalScreens, name)).length ?? 0;

/**
 * Blocks presses while a form slides away. The second of two quick taps on "Save" was meant for the form, and would
 * press whatever appears below.
 */
export function DoubleTapBlocker() {
  const [isBlocking, setIsBlocking] = useState(false);
  useEffect(() => {
    let openForms = countForms();
    let timer: ReturnType<typeof setTimeout> | undefined;
    const stop = navigationRef.addListener('state', () => {
      const before = openForms;
      openForms = countForms();
      if (openForms >= before) return;
      clearTimeout(timer);
      setIsBlocking(true);
      timer = setTimeout(() => setIsBlocking(false), SLIDE_OUT_MS);
    });
    return () => {
      stop();
      clearTimeout(timer);
    };
  }, []);
  return isBlocking && <View style={StyleSheet.absoluteFill} />;
}
