import { useEffect, useState } from 'react';
import { Animated, Easing, type StyleProp, type TextStyle, View, type ViewStyle } from 'react-native';
import { useNativeDriver } from '#/ui/motion';
import { Touchable } from '#/ui/Touchable';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { TabTitle } from '../TabTitle';

export interface TabSelection {
  selected: number;
  /** Follows `selected` with an animation. */
  position: Animated.Value;
  select(index: number): void;
}

interface TabSelectionOptions {
  count: number;
  /** The tab to select at first, and whenever this value changes. */
  initialTabIndex: number;
  /** Called after every selection, but not when the selected tab is removed and the first one takes its place. */
  onActive?(index: number): void;
}

export function useTabSelection({ count, initialTabIndex, onActive }: TabSelectionOptions): TabSelection {
  const [selected, setSelected] = useState(initialTabIndex);
  const [position] = useState(() => new Animated.Value(initialTabIndex));

  const slideTo = (index: number) => {
    setSelected(index);
    const easing = Easing.inOut(Easing.ease);
    Animated.timing(position, { toValue: index, duration: 100, easing, useNativeDriver }).start();
  };
  const select = (index: number) => {
    slideTo(index);
    onActive?.(index);
  };
  useEffect(() => select(initialTabIndex), [initialTabIndex]);
  const isRemoved = selected >= count;
  useEffect(() => {
    if (isRemoved) slideTo(0);
  }, [isRemoved]);

  return { selected, position, select };
}

export interface TabBarLook {
  tabWidth: number;
  /** Set only for phones that would otherwise cut off the titles. */
  height?: number;
  barStyle?: StyleProp<ViewStyle>;
  tabStyle?: StyleProp<ViewStyle>;
  titleStyle?: StyleProp<TextStyle>;
}

interface TabBarProps extends TabSelection, TabBarLook {
  titles: readonly string[];
}

/** A highlight in the theme's colour slides to the selected tab. */
export function TabBar(props: TabBarProps) {
  const { titles, selected, position, select, tabWidth, height, barStyle, tabStyle, titleStyle } = props;
  const [styles] = useTheme(sheet);
  return (
    <View accessibilityRole="tablist" style={[styles.bar, barStyle, { height }]}>
      <Animated.View
        style={[
          styles.indicator,
          { width: tabWidth, transform: [{ translateX: Animated.multiply(position, tabWidth) }] },
        ]}
      />
      {titles.map((title, index) => (
        <Touchable
          key={title}
          accessibilityRole="tab"
          aria-selected={index === selected}
          accessibilityLabel={title}
          accessibilityHint={title}
          onPress={() => select(index)}
          onLongPress={() => select(index)}
          style={[styles.tab, { width: tabWidth }, tabStyle]}
        >
          <TabTitle
            titles={titles}
            index={index}
            tabWidth={tabWidth}
            position={position}
            style={[styles.title, titleStyle]}
          />
        </Touchable>
      ))}
    </View>
  );
}

const sheet = createThemedStyles(({ primary, card, size }) => ({
  bar: { flexDirection: 'row', borderRadius: size.button.borderRadius, backgroundColor: card },
  indicator: {
    position: 'absolute',
    top: 0,
    bottom: 0,
    borderRadius: size.button.borderRadius,
    backgroundColor: primary,
    pointerEvents: 'none',
  },
  tab: { alignItems: 'center', justifyContent: 'center', borderRadius: size.button.borderRadius },
  title: { textAlign: 'center' },
}));
