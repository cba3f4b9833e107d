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
  /** Whether elements in the header can use the form around this layout. */
  withFormContext?: boolean;
  children?: ReactNode;
}

/** The layout for screens inside a tab. The tab already keeps them below the status bar. */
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

  // Drops `onScreenTap`, because "default" screens inside the tabs don't react to taps.
  const behavior = screenBehavior.type === 'default' ? { type: 'default' as const } : screenBehavior;
  return <ScreenFrame {...frame} screenBehavior={behavior} contentStyle={{ backgroundColor: background }} />;
}
