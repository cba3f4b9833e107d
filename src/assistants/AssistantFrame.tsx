import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import type { IconProps } from '#/icons';
import { openAddress } from '#/platform/links';
import { Button } from '#/ui/Button';
import { Header } from '#/ui/Header';
import { backHeader } from '#/ui/layouts/headerConfig';
import { ModalLayout } from '#/ui/layouts/ModalLayout';
import { preDefinedScreenBehaviorCombinations } from '#/ui/layouts/screenBehavior';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';

interface AssistantFrameProps {
  name: string;
  Picture(props: IconProps): ReactNode;
  /** The address of the maker's instructions. */
  instructions: string;
  children: ReactNode;
}

export function AssistantFrame({ name, Picture, instructions, children }: AssistantFrameProps) {
  const { t } = useTranslation();
  const [styles, { primary, text }] = useTheme(sheet);
  return (
    <View style={styles.screen}>
      <ModalLayout headerConfig={backHeader} screenBehavior={preDefinedScreenBehaviorCombinations.scroll}>
        <Header overline={t('setting:overline')} headline={name} />
        <View style={styles.picture}>
          <Picture primaryColor={primary} textColor={text} />
        </View>
        <View style={styles.content}>{children}</View>
      </ModalLayout>
      <Button
        outline
        text={t('common:instructions')}
        onPress={() => void openAddress(instructions).catch(() => {}) /* the user sees that nothing opens */}
        style={styles.instructions}
      />
    </View>
  );
}

const sheet = createThemedStyles(({ size }) => ({
  screen: { flex: 1 },
  picture: { alignItems: 'center' },
  content: { marginTop: size.xl, gap: size.l },
  instructions: { marginBottom: size.xl, marginHorizontal: size.xl },
}));
