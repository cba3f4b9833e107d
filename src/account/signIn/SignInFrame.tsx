/*
 * Places a heading above a form in a modal layout with a back header. The form's parts are stacked
 * with a gap that comes from the theme.
 */
import type { ReactNode } from 'react';
import { View } from 'react-native';
import { Header } from '#/ui/Header';
import { backHeader } from '#/ui/layouts/headerConfig';
import { ModalLayout } from '#/ui/layouts/ModalLayout';
import { preDefinedScreenBehaviorCombinations } from '#/ui/layouts/screenBehavior';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';

/**
 * Everything except the children is spread into Header, so a property added here has to be one
 * that Header accepts.
 */
interface SignInFrameProps {
  overline: string;
  headline: string;
  paragraph?: string;
  children: ReactNode;
}

/** The layout of forms for registering, logging in and requesting a new password. */
export function SignInFrame({ children, ...heading }: SignInFrameProps) {
  const [styles] = useTheme(sheet);
  return (
    <ModalLayout
      headerConfig={backHeader}
      screenBehavior={preDefinedScreenBehaviorCombinations.inputWithKeyboardDismiss}
    >
      <Header center {...heading} />
      <View style={styles.form}>{children}</View>
    </ModalLayout>
  );
}

const sheet = createThemedStyles(({ size }) => ({
  form: { gap: size.l },
}));
