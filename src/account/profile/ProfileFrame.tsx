import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { preDefinedScreenBehaviorCombinations } from '#/ui/layouts/screenBehavior';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { SettingsFrame } from '../settings/SettingsFrame';

interface ProfileFrameProps {
  headline: string;
  paragraph?: string;
  children: ReactNode;
}

/** The layout of forms in which users change their own account. */
export function ProfileFrame({ children, ...heading }: ProfileFrameProps) {
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  return (
    <SettingsFrame
      overline={t('profile:overline')}
      {...heading}
      screenBehavior={preDefinedScreenBehaviorCombinations.inputWithKeyboardDismiss}
    >
      <View style={styles.form}>{children}</View>
    </SettingsFrame>
  );
}

const sheet = createThemedStyles(({ size }) => ({
  form: { gap: size.l },
}));
