import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { Keyboard, View } from 'react-native';
import { Header } from '#/ui/Header';
import { backHeader } from '#/ui/layouts/headerConfig';
import { ScreenLayout } from '#/ui/layouts/ScreenLayout';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';

const screenBehavior = { type: 'input', onScreenTap: () => Keyboard.dismiss() } as const;

interface SettingsLayoutProps {
  /** Of the device, room or group. */
  name?: string;
  /** Cards below one another. */
  children: ReactNode;
}

export function SettingsLayout({ name, children }: SettingsLayoutProps) {
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  return (
    <ScreenLayout headerConfig={backHeader} screenBehavior={screenBehavior}>
      <Header overline={name} headline={t('device:settings')} />
      <View style={styles.cards}>{children}</View>
    </ScreenLayout>
  );
}

const sheet = createThemedStyles(({ size }) => ({ cards: { gap: size.l, marginBottom: size.xl } }));
