import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { Keyboard, View } from 'react-native';
import { useLastShown } from '#/devices/useLastShown';
import { Header } from '#/ui/Header';
import { backHeader } from '#/ui/layouts/headerConfig';
import { ScreenLayout } from '#/ui/layouts/ScreenLayout';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';

const screenBehavior = { type: 'input', onScreenTap: () => Keyboard.dismiss() } as const;

interface SettingsLayoutProps {
  entity: { name?: string; localDeviceId?: string; id?: string };
  /** The cards, from top to bottom. */
  children: ReactNode;
}

export function SettingsLayout({ entity, children }: SettingsLayoutProps) {
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  const id = entity.localDeviceId ?? entity.id ?? '';
  const { name, cards } = useLastShown(id, { name: entity.name, cards: children });
  return (
    <ScreenLayout headerConfig={backHeader} screenBehavior={screenBehavior}>
      <Header overline={name} headline={t('device:settings')} />
      <View style={styles.cards}>{cards}</View>
    </ScreenLayout>
  );
}

const sheet = createThemedStyles(({ size }) => ({ cards: { gap: size.l, marginBottom: size.xl } }));
