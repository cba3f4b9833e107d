import { useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { ActivityIndicator, View } from 'react-native';
import type { Automation } from '#/devices/schedules/automation';
import { KebabMenuIcon } from '#/icons';
import { Box } from '#/ui/Box';
import { Label } from '#/ui/Label';
import { Toggle } from '#/ui/Toggle';
import { Touchable } from '#/ui/Touchable';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { AutomationMenu } from './AutomationMenu';

interface AutomationItemProps {
  automation: Automation;
  /** Resolves when the change has been saved or has failed. */
  handleTogglePress(isEnabled: boolean): Promise<void>;
  onPress(): void;
}

export function AutomationItem({ automation, handleTogglePress, onPress }: AutomationItemProps) {
  const { id, name, isEnabled } = automation;
  const { t } = useTranslation();
  const [styles, { text, accent }] = useTheme(sheet);
  const row = useRef<View>(null);
  const [menuTop, setMenuTop] = useState<number>();
  const [pending, setPending] = usePendingValue();

  return (
    <View ref={row}>
      <Box style={styles.card}>
        <Toggle
          accessibilityLabel={name}
          value={pending ?? isEnabled}
          onChange={(value) => setPending(value, handleTogglePress(value))}
        />
        <Touchable accessibilityLabel={name} accessibilityHint={name} onPress={onPress} style={styles.name}>
          <Label text={name} numberOfLines={1} />
        </Touchable>
        {pending !== undefined && <ActivityIndicator accessibilityLabel={t('spoken:saving')} color={text} />}
        <Touchable
          accessibilityLabel={t('spoken:menu_of', { name })}
          reach={8}
          onPress={() => row.current?.measureInWindow((_x, y) => setMenuTop(y))}
        >
          <KebabMenuIcon iconColor={accent} />
        </Touchable>
      </Box>
      {menuTop !== undefined && (
        <AutomationMenu id={id} name={name} top={menuTop} onClose={() => setMenuTop(undefined)} />
      )}
    </View>
  );
}

/** Returns the switch position that is being saved, if any, and a function that sets it while a promise is pending. */
function usePendingValue() {
  const [pending, setPending] = useState<boolean>();
  const lastSaving = useRef<Promise<void>>(undefined);
  const keepUntilSaved = async (value: boolean, saving: Promise<void>) => {
    lastSaving.current = saving;
    setPending(value);
    await saving;
    if (lastSaving.current === saving) setPending(undefined);
  };
  return [pending, keepUntilSaved] as const;
}

const sheet = createThemedStyles(({ size }) => ({
  card: { alignItems: 'center', gap: size.l, paddingVertical: 0 },
  name: { flex: 1, minHeight: 64, justifyContent: 'center', paddingVertical: size.m },
}));
