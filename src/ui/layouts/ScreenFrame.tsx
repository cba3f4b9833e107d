/*
 * Draws the body of a screen in one of four ways, chosen by the `type` of the behavior it
 * receives. The children go into a column with side margins, which "input" and "default" wrap in a
 * view that takes taps. The two scrolling types share one set of props and are the only ones that
 * show `bottomElement`.
 */
import type { ReactNode } from 'react';
import { RefreshControl, type StyleProp, View, type ViewStyle } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { KeyboardAwareScrollView, ScrollView } from '../scroll/ScrollView';
import { createThemedStyles, useTheme } from '../theme/createThemedStyles';
import type { ScreenBehavior } from './screenBehavior';

interface ScreenFrameProps {
  screenBehavior: ScreenBehavior;
  containerStyle?: StyleProp<ViewStyle>;
  contentStyle?: StyleProp<ViewStyle>;
  children?: ReactNode;
}

/** The area below a screen's header. Whether its content scrolls depends on `screenBehavior`. */
export function ScreenFrame({ screenBehavior, containerStyle, contentStyle, children }: ScreenFrameProps) {
  const { type, refreshControl, onScreenTap, bottomElement } = screenBehavior;
  const [styles] = useTheme(sheet);
  const { bottom } = useSafeAreaInsets();

  const content = <View style={styles.content}>{children}</View>;
  // Without `onScreenTap`, this view declines the touch, so a press on an empty area is offered to
  // the views around it.
  const tappableContent = (
    <View
      style={styles.fill}
      // Controls inside this view still get their presses first.
      onStartShouldSetResponder={() => Boolean(onScreenTap)}
      onResponderRelease={onScreenTap}
    >
      {content}
    </View>
  );
  const scrolling = {
    contentContainerStyle: [styles.scrollContent, contentStyle],
    alwaysBounceVertical: Boolean(refreshControl),
    refreshControl: refreshControl && <RefreshControl {...refreshControl} />,
  };

  // An inset of 34 at the bottom makes a margin of 54, and a device without an inset still gets
  // 20.
  return (
    <View style={[styles.frame, { marginBottom: bottom + 20 }, containerStyle]}>
      {type === 'scroll' && <ScrollView {...scrolling}>{content}</ScrollView>}
      {type === 'input' && (
        <KeyboardAwareScrollView {...scrolling}>{tappableContent}</KeyboardAwareScrollView>
      )}
      {type === 'standart' && <View style={[styles.fill, contentStyle]}>{content}</View>}
      {type === 'default' && tappableContent}
      {(type === 'scroll' || type === 'input') && bottomElement}
    </View>
  );
}

/**
 * Frame and content each add `size.horizontal`, so the children are indented twice and
 * `bottomElement` once.
 */
const sheet = createThemedStyles(({ size }) => ({
  frame: { flex: 1, marginHorizontal: size.horizontal },
  scrollContent: { flexGrow: 1 },
  content: { flex: 1, marginHorizontal: size.horizontal },
  fill: { flex: 1 },
}));
