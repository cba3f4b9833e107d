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
  /** Ends when the automation is as it will stay. */
  handleTogglePress(isEnabled: boolean): Promise<void>;
  onPress(): void;
}

export function AutomationItem({ automation, handleTogglePress, onPress }: AutomationItemProps) {
  const { id, name, isEnabled } = automation;
  const { t } = useTranslation();
  const [styles, { text, accent }] = useTheme(sheet);
  const row = useRef<View>(null);
  const [menuTop, setMenuTop] = useState<number>();
  const [wanted, setWanted] = useWish();

  return (
    <View ref={row}>
      <Box style={styles.card}>
        <Toggle
          accessibilityLabel={name}
          value={wanted ?? isEnabled}
          onChange={(value) => setWanted(value, handleTogglePress(value))}
        />
        <Touchable accessibilityLabel={name} accessibilityHint={name} onPress={onPress} style={styles.name}>
          <Label text={name} numberOfLines={1} />
        </Touchable>
        {wanted !== undefined && <ActivityIndicator accessibilityLabel={t('spoken:saving')} color={text} />}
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

/** What the user has chosen, until the last of the attempts to bring it about has ended. Nothing else keeps it. */
function useWish() {
  const [wish, setWish] = useState<boolean>();
  const last = useRef<Promise<void>>(undefined);
  const follow = async (value: boolean, attempt: Promise<void>) => {
    last.current = attempt;
    setWish(value);
    await attempt;
    if (last.current === attempt) setWish(undefined);
  };
  return [wish, follow] as const;
}

const sheet = createThemedStyles(({ size }) => ({
  card: { alignItems: 'center', gap: size.l, paddingVertical: 0 },
  name: { flex: 1, minHeight: 64, justifyContent: 'center', paddingVertical: size.m },
}));
