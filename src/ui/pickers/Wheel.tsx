import { useEffect, useLayoutEffect, useRef } from 'react';
import { ScrollView, StyleSheet, Text, type TextStyle, type ViewStyle } from 'react-native';
import { clamp } from '#/core/numbers';
import { readFontScale } from '#/platform/fontScale';
import { turnByMouse } from '#/platform/turnByMouse';
import { useFocusRing } from '../focusRing';
import { createThemedStyles, useTheme } from '../theme/createThemedStyles';
import { Fonts } from '../theme/typography';
import { useLandscapeLayout } from '../useLandscapeLayout';
import { sliderKeys } from '../useSlider';

export const useWheelHeight = (): number => (useLandscapeLayout() ? 120 : 200);

interface WheelProps {
  items: readonly string[];
  selected: string;
  onSelect(item: string): void;
  label: string;
}

/** Always stops with one text in the middle, which is the selected one. */
export function Wheel({ items, selected, onSelect, label }: WheelProps) {
  const [styles] = useTheme(sheet);
  const height = useWheelHeight();
  const itemHeight = 40 * readFontScale();
  const view = useRef<ScrollView>(null);
  const index = Math.max(0, items.indexOf(selected));

  const scrollToItem = (next: number, animated = true) =>
    view.current?.scrollTo({ y: next * itemHeight, animated });
  useLayoutEffect(() => scrollToItem(index, false), []);
  useEffect(() => turnByMouse(view.current?.getScrollableNode(), itemHeight), [itemHeight]);

  const select = (next: number) => {
    const item = items[clamp(next, 0, items.length - 1)];
    if (item !== undefined && item !== selected) onSelect(item);
  };

  return (
    <ScrollView
      ref={view}
      accessibilityRole="adjustable"
      accessibilityLabel={label}
      accessibilityValue={{ min: 0, max: items.length - 1, now: index, text: selected }}
      focusable
      {...{
        onKeyDown: (event: { key: string; preventDefault(): void }) => {
          const step = sliderKeys.get(event.key);
          if (step === undefined) return;
          event.preventDefault();
          scrollToItem(clamp(index + step, 0, items.length - 1), false);
        },
      }}
      style={[layout.wheel, snapping.wheel, { height }, useFocusRing()]}
      contentContainerStyle={{ paddingVertical: (height - itemHeight) / 2 }}
      showsVerticalScrollIndicator={false}
      snapToInterval={itemHeight}
      scrollEventThrottle={16}
      onScroll={({ nativeEvent }) => select(Math.round(nativeEvent.contentOffset.y / itemHeight))}
    >
      {items.map((item, position) => (
        <Text
          key={item}
          onPress={() => scrollToItem(position)}
          style={[styles.item, snapping.item, { height: itemHeight }, position === index && styles.selected]}
        >
          {item}
        </Text>
      ))}
    </ScrollView>
  );
}

const layout = StyleSheet.create({
  wheel: { borderRadius: 8, width: 100, flexGrow: 0 },
});

/** Makes browsers stop at whole items. Phones use `snapToInterval` for that. */
const snapping = {
  wheel: { scrollSnapType: 'y mandatory', overscrollBehaviorY: 'contain' } as ViewStyle,
  item: { scrollSnapAlign: 'center' } as TextStyle,
};

const sheet = createThemedStyles(({ text }) => ({
  item: { ...Fonts.bodyMedium, lineHeight: 40, textAlign: 'center', color: text },
  selected: { ...Fonts.titleMedium, lineHeight: 40 },
}));
