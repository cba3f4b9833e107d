import { useState } from 'react';
import { KeyboardAvoidingView } from 'react-native';
import { PIN } from '#/core/environment';
import { warnS } from '#/core/logging/log';
import { useAdmin } from '#/core/useAdmin';
import { Egg } from '#/ui/Egg';
import { Input } from '#/ui/Input';
import { Overlay } from '#/ui/Overlay';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { Version } from './Version';

/** The version of the app. A tap on it and a stroke down lead administrators to their tools, or out again. */
export function AdminEntry() {
  const [styles] = useTheme(sheet);
  const { isAdmin, setAdmin } = useAdmin();
  const [isAsking, setIsAsking] = useState(false);
  const [typed, setTyped] = useState('');

  const change = (value: boolean) =>
    setAdmin(value).catch((error) => warnS('AdminEntry', 'The choice was not stored', error));

  const startOrEnd = () => {
    setTyped('');
    if (isAdmin) void change(false);
    else setIsAsking(true);
  };
  const compare = (text: string) => {
    if (PIN === undefined || text !== PIN) return setTyped(text);
    void change(true);
    setIsAsking(false);
  };

  return (
    <>
      <Egg setps="TD" onCatch={startOrEnd} style={styles.version}>
        <Version />
      </Egg>
      <Overlay isVisible={isAsking} onClose={() => setIsAsking(false)} label="PIN" dimming={0.6}>
        <KeyboardAvoidingView behavior="padding" style={styles.prompt}>
          <Input
            label="PIN"
            labelStyle={styles.label}
            secureTextEntry
            autoFocus
            autoComplete="off"
            value={typed}
            onChangeText={compare}
          />
        </KeyboardAvoidingView>
      </Overlay>
    </>
  );
}

const sheet = createThemedStyles(({ white, size }) => ({
  version: { alignSelf: 'center', marginTop: 'auto', padding: size.m },
  prompt: { width: 260 },
  label: { color: white },
}));
