import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { ENVIRONMENT, EnvironmentType, environmentChanged, getEnv } from '#/core/environment';
import { warnS } from '#/core/logging/log';

const colors: Partial<Record<string, string>> = {
  [EnvironmentType.test]: '#39ff14',
  [EnvironmentType.local]: '#FFA500',
};
const PRODUCTION = '#FF073A';

/** A dot whose colour shows administrators which environment the app uses. */
export function EnvironmentMark() {
  const [environment, setEnvironment] = useState(ENVIRONMENT);

  useEffect(() => {
    const read = () =>
      void getEnv().then(setEnvironment, (error) =>
        warnS('EnvironmentMark', 'The environment could not be read', error),
      );
    read();
    return environmentChanged.listen(read);
  }, []);

  return (
    <View pointerEvents="none" style={[styles.dot, { backgroundColor: colors[environment] ?? PRODUCTION }]} />
  );
}

const styles = StyleSheet.create({
  dot: { position: 'absolute', right: 10, bottom: 10, width: 10, height: 10, borderRadius: 5 },
});
