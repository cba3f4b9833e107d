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

/** Shows the app's version. A tap and then a swipe down open the PIN prompt of the admin tools, or turn them off. */
export function AdminEntry() {
  const [styles] = useTheme(sheet);
  const { isAdmin, setAdmin } = useAdmin();
  const [isPromptOpen, setIsPromptOpen] = useState(false);
  const [typed, setTyped] = useState('');

  const storeAdminMode = (value: boolean) =>
    setAdmin(value).catch((error) => warnS('AdminEntry', 'The choice was not stored', error));

  const toggleAdminMode = () => {
    setTyped('');
    if (isAdmin) void storeAdminMode(false);
    else setIsPromptOpen(true);
  };
  const checkPin = (text: string) => {
    if (PIN === undefined || text !== PIN) return setTyped(text);
    void storeAdminMode(true);
    setIsPromptOpen(false);
  };

  return (
    <>
      <Egg setps="TD" onCatch={toggleAdminMode} style={styles.version}>
        <Version />
      </Egg>
      <Overlay isVisible={isPromptOpen} onClose={() => setIsPromptOpen(false)} label="PIN" dimming={0.6}>
        <KeyboardAvoidingView behavior="padding" style={styles.prompt}>
          <Input
            label="PIN"
            labelStyle={styles.label}
            secureTextEntry
            autoFocus
            autoComplete="off"
            value={typed}
            onChangeText={checkPin}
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
