import { NavigationContext } from '@react-navigation/native';
import { type ComponentProps, type ReactNode, useContext, useEffect } from 'react';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { focusHeadline } from '#/platform/screenFocus';
import { Header } from '#/ui/Header';
import { ScrollToTopContext } from '#/ui/scroll/scrollContext';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';

interface StepLayoutProps extends ComponentProps<typeof Header> {
  children?: ReactNode;
}

export function StepLayout({ children, ...heading }: StepLayoutProps) {
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  const navigation = useContext(NavigationContext);
  const scrollToTop = useContext(ScrollToTopContext);
  useEffect(() => {
    scrollToTop(); // the user may have scrolled down to the button of the previous step
    if (navigation?.isFocused()) focusHeadline();
  }, [heading.headline]);
  return (
    <>
      <Header center overline={t('onboarding:title')} {...heading} />
      <View style={styles.content}>{children}</View>
    </>
  );
}

const sheet = createThemedStyles(({ size }) => ({
  content: { gap: size.xl, marginBottom: size.xl },
}));
