import { Platform, View } from 'react-native';
import { useDebugStore } from '#/core/debugStore';
import { SENTRY } from '#/core/environment';
import { useAdmin } from '#/core/useAdmin';
import { Label } from '#/ui/Label';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { Version } from '../settings/Version';
import type { EnvironmentInfo } from './useEnvironmentInfo';

/** Keys and secret addresses are only shown as present or missing. */
export function BuildInfo({ environment, language, api = '', mqtt = '' }: EnvironmentInfo) {
  const [styles] = useTheme(sheet);
  const { isAdmin } = useAdmin();
  const isDebug = useDebugStore((store) => store.isDebug);
  const facts = [
    `env: ${environment}`,
    `api: ${api}`,
    `mqtt: ${mqtt}`,
    `isAdmin: ${isAdmin}`,
    `isDebug: ${isDebug}`,
    'plattform: android',
    `sdk version: ${Platform.Version}`,
    `language: ${language}`,
    'segmentio key: missing',
    `sentry dsn: ${SENTRY ? 'present' : 'missing'}`,
  ];
  return (
    <View style={styles.facts}>
      <Version />
      {facts.map((fact) => (
        <Label secondary key={fact} text={fact} style={styles.fact} />
      ))}
    </View>
  );
}

const sheet = createThemedStyles(({ text, size }) => ({
  facts: { marginTop: 'auto', paddingTop: size.xl },
  fact: { color: text },
}));
