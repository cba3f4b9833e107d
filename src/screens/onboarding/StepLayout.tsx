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

/** One step of a set-up: its heading, and what belongs to it in a column below. */
export function StepLayout({ children, ...heading }: StepLayoutProps) {
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  const navigation = useContext(NavigationContext);
  const scrollToTop = useContext(ScrollToTopContext);
  useEffect(() => {
    scrollToTop(); // the button of the step before may have stood far below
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
