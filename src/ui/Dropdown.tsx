import { createContext, type ReactNode, useContext, useMemo, useRef, useState } from 'react';
import { Animated, Easing, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { Arrow } from '#/icons';
import { Label } from './Label';
import { Touchable } from './Touchable';
import { createThemedStyles, useTheme } from './theme/createThemedStyles';

const DropdownToggle = createContext<(() => void) | null>(null);

/** Opens or closes the dropdown around the caller. */
export function useDropdownToggle(): () => void {
  const toggle = useContext(DropdownToggle);
  if (!toggle) throw new Error('Please use useDropdown inside dropdown context');
  return toggle;
}

interface DropdownProps {
  children?: ReactNode;
  header?: string;
  /** Takes the header's place while open. */
  expandedStateHeader?: string;
  /** Names the theme size above and below the title. */
  collapsedHeight?: 's' | 'm' | 'l' | 'xl' | 'xxl';
  animationDuration?: number;
  accordionContainerStyle?: StyleProp<ViewStyle>;
}

/** A card whose title row opens and closes the content below it. */
export function Dropdown(props: DropdownProps) {
  const {
    children,
    header = '',
    expandedStateHeader,
    collapsedHeight = 'm',
    animationDuration = 500,
  } = props;
  const [styles, colors] = useTheme(sheet);
  const [isOpen, setIsOpen] = useState(false);
  const progress = useRef(new Animated.Value(0)).current;
  const contentHeight = useRef(new Animated.Value(0)).current;
  const open = useRef(false);

  const toggle = useMemo(
    () => () => {
      open.current = !open.current;
      setIsOpen(open.current);
      const toValue = open.current ? 1 : 0;
      if (animationDuration <= 0) return progress.setValue(toValue);
      Animated.timing(progress, {
        toValue,
        duration: animationDuration,
        easing: Easing.inOut(Easing.cubic),
        useNativeDriver: false, // a height is a matter of layout
      }).start();
    },
    [animationDuration, progress],
  );

  const from = (closed: number | string, opened: number | string) =>
    progress.interpolate({ inputRange: [0, 1], outputRange: [closed, opened] as number[] | string[] });
  const title = (isOpen && expandedStateHeader) || header;

  return (
    <View style={[styles.card, props.accordionContainerStyle]}>
      <Touchable
        accessibilityLabel={title}
        accessibilityState={{ expanded: isOpen }}
        onPress={toggle}
        style={[styles.titleRow, { paddingVertical: colors.size[collapsedHeight] }]}
      >
        <Label text={title} style={styles.title} />
        <Animated.View style={{ transform: [{ rotate: from('0deg', '180deg') }] }}>
          <Arrow iconColor={colors.disabled} />
        </Animated.View>
      </Touchable>
      <Animated.View
        style={[
          staticStyles.body,
          { height: Animated.multiply(progress, contentHeight), opacity: from(0.5, 1) },
        ]}
      >
        <View
          // Closed content takes neither touches nor the keyboard.
          {...{ inert: !isOpen }}
          style={staticStyles.content}
          onLayout={({ nativeEvent }) => contentHeight.setValue(nativeEvent.layout.height)}
        >
          <DropdownToggle value={toggle}>{children}</DropdownToggle>
        </View>
      </Animated.View>
    </View>
  );
}

const staticStyles = StyleSheet.create({
  body: { overflow: 'hidden' },
  content: { position: 'absolute', top: 0, left: 0, right: 0 },
});

const sheet = createThemedStyles(({ card, text, size }) => ({
  card: { backgroundColor: card, paddingHorizontal: size.l, borderRadius: size.borderRadius },
  titleRow: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', minHeight: 44 },
  title: { color: text, flexShrink: 1 },
}));
