import { type ReactNode, useContext, useEffect } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';
import { ScrollActionsContext } from '../scroll/scrollContext';
import { defaultStyleSheetFactory, useTheme } from '../theme/createThemedStyles';
import { backHeader, type HeaderConfig } from './headerConfig';
import { ScreenFrame } from './ScreenFrame';
import type { ScreenBehavior } from './screenBehavior';
import { useHeader } from './useHeader';

interface ScreenLayoutProps {
  headerConfig?: HeaderConfig;
  screenBehavior?: ScreenBehavior;
  containerStyle?: StyleProp<ViewStyle>;
  /** Lets the header's elements act on the form around this layout. */
  withFormContext?: boolean;
  children?: ReactNode;
}

/** Frames a screen inside the tabs, which already keep it below the status bar. */
export function ScreenLayout(props: ScreenLayoutProps) {
  const {
    headerConfig = backHeader,
    screenBehavior = { type: 'default' },
    withFormContext,
    ...frame
  } = props;
  const [, { background }] = useTheme(defaultStyleSheetFactory);
  const navigation = useHeader(headerConfig, 0, withFormContext);
  const { reset } = useContext(ScrollActionsContext);
  useEffect(() => navigation.addListener('beforeRemove', reset), [navigation, reset]);

  // A tab's plain screen takes no taps of its own.
  const behavior = screenBehavior.type === 'default' ? { type: 'default' as const } : screenBehavior;
  return <ScreenFrame {...frame} screenBehavior={behavior} contentStyle={{ backgroundColor: background }} />;
}
