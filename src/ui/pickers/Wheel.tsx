import { useLayoutEffect, useRef } from 'react';
import { ScrollView, StyleSheet, Text, type TextStyle, type ViewStyle } from 'react-native';
import { clamp } from '#/core/numbers';
import { useFocusRing } from '../focusRing';
import { createThemedStyles, useTheme } from '../theme/createThemedStyles';
import { Fonts } from '../theme/typography';

const HEIGHT = 200;
const ITEM = 40;

interface WheelProps {
  items: readonly string[];
  selected: string;
  onSelect(item: string): void;
  label: string;
}

/** A column of texts that rests with one of them in its middle. */
export function Wheel({ items, selected, onSelect, label }: WheelProps) {
  const [styles] = useTheme(sheet);
  const view = useRef<ScrollView>(null);
  const index = Math.max(0, items.indexOf(selected));

  const turnTo = (next: number, animated = true) => view.current?.scrollTo({ y: next * ITEM, animated });
  useLayoutEffect(() => turnTo(index, false), []);

  const select = (next: number) => {
    const item = items[clamp(next, 0, items.length - 1)];
    if (item !== undefined && item !== selected) onSelect(item);
  };
  const steps: Record<string, number> = { ArrowUp: -1, ArrowDown: 1, PageUp: -5, PageDown: 5 };

  return (
    <ScrollView
      ref={view}
      accessibilityRole="adjustable"
      accessibilityLabel={label}
      accessibilityValue={{ min: 0, max: items.length - 1, now: index, text: selected }}
      focusable
      {...{
        onKeyDown: (event: { key: string; preventDefault(): void }) => {
          const step = steps[event.key];
          if (step === undefined) return;
          event.preventDefault();
          turnTo(clamp(index + step, 0, items.length - 1), false);
        },
      }}
      style={[layout.wheel, snapping.wheel, useFocusRing()]}
      contentContainerStyle={layout.content}
      showsVerticalScrollIndicator={false}
      snapToInterval={ITEM}
      scrollEventThrottle={16}
      onScroll={({ nativeEvent }) => select(Math.round(nativeEvent.contentOffset.y / ITEM))}
    >
      {items.map((item, position) => (
        <Text
          key={item}
          onPress={() => turnTo(position)}
          style={[styles.item, snapping.item, position !== index && styles.resting]}
        >
          {item}
        </Text>
      ))}
    </ScrollView>
  );
}

const layout = StyleSheet.create({
  wheel: { borderRadius: 8, width: 100, height: HEIGHT, flexGrow: 0 },
  content: { paddingVertical: (HEIGHT - ITEM) / 2 },
});

/** How a browser rests on whole items; phones take the interval. */
const snapping = {
  wheel: { scrollSnapType: 'y mandatory' } as ViewStyle,
  item: { scrollSnapAlign: 'center' } as TextStyle,
};

const sheet = createThemedStyles(({ text }) => ({
  item: { ...Fonts.titleMedium, height: ITEM, lineHeight: ITEM, textAlign: 'center', color: text },
  resting: { opacity: 0.4 },
}));
