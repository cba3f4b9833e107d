import { useFocusEffect } from '@react-navigation/native';
import { type ReactNode, useCallback } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { onBackKey } from '#/platform/backKey';
import type { HeaderConfig } from './headerConfig';
import { ScreenFrame } from './ScreenFrame';
import type { ScreenBehavior } from './screenBehavior';
import { useHeader } from './useHeader';

interface ModalLayoutProps {
  headerConfig: HeaderConfig;
  screenBehavior: ScreenBehavior;
  containerStyle?: StyleProp<ViewStyle>;
  contentStyle?: StyleProp<ViewStyle>;
  /** Whether elements in the header can use the form around this layout. */
  withFormContext?: boolean;
  children?: ReactNode;
}

/** The layout for screens of the root stack, which cover the whole screen. */
export function ModalLayout({ headerConfig, withFormContext, ...frame }: ModalLayoutProps) {
  const { top } = useSafeAreaInsets();
  const navigation = useHeader(headerConfig, top, withFormContext);

  useFocusEffect(
    useCallback(
      () =>
        onBackKey(() => {
          if (navigation.canGoBack()) navigation.goBack();
          return true;
        }),
      [navigation],
    ),
  );

  return <ScreenFrame {...frame} />;
}
