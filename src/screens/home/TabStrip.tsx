import type { MaterialTopTabBarProps } from '@react-navigation/material-top-tabs';
import { useEffect, useRef } from 'react';
import { Animated, Easing, useWindowDimensions, View } from 'react-native';
import { ThemeVariants } from '#/core/themes/themeVariants';
import { useNativeDriver } from '#/ui/motion';
import { Touchable } from '#/ui/Touchable';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { ibmWeights } from '#/ui/theme/typography';
import { TILE_SPACING } from '#/ui/tileSpacing';
import { TabTitle } from '../TabTitle';
import { TabBarGradient } from './TabBarGradient';

/** A coloured box slides to the selected tab. */
export function TabStrip({ state, descriptors, navigation }: MaterialTopTabBarProps) {
  const [styles, , { id: themeId }] = useTheme(sheet);
  const isPartner = themeId === ThemeVariants.VANTERI;
  const { width } = useWindowDimensions();
  const tabWidth = (width - TILE_SPACING) / state.routes.length;
  const position = useRef(new Animated.Value(state.index)).current;
  useEffect(() => {
    Animated.timing(position, {
      toValue: state.index,
      duration: 100,
      easing: Easing.inOut(Easing.ease),
      useNativeDriver,
    }).start();
  }, [position, state.index]);
  const titles = state.routes.map(({ key, name }) => {
    const { tabBarLabel, title } = descriptors[key]?.options ?? {};
    return typeof tabBarLabel === 'string' ? tabBarLabel : (title ?? name);
  });
  const isMiddle = state.index > 0 && state.index < state.routes.length - 1;

  return (
    <View accessibilityRole="tablist" style={[styles.strip, isPartner && styles.partnerStrip]}>
      <Animated.View
        style={[
          styles.indicator,
          isPartner && styles.partnerIndicator,
          { width: tabWidth, transform: [{ translateX: Animated.multiply(position, tabWidth) }] },
        ]}
      >
        {isPartner && <TabBarGradient index={state.index} style={isMiddle ? styles.square : styles.round} />}
      </Animated.View>
      {isPartner && <View style={styles.partnerBorder} />}
      {state.routes.map((route, index) => {
        const { tabBarAccessibilityLabel } = descriptors[route.key]?.options ?? {};
        const isSelected = index === state.index;
        const press = () => {
          const { defaultPrevented } = navigation.emit({
            type: 'tabPress',
            target: route.key,
            canPreventDefault: true,
          });
          if (!isSelected && !defaultPrevented) navigation.navigate(route.name, route.params);
        };
        return (
          <Touchable
            key={route.key}
            accessibilityRole="tab"
            aria-selected={isSelected}
            accessibilityLabel={tabBarAccessibilityLabel}
            accessibilityHint={tabBarAccessibilityLabel}
            onPress={press}
            onLongPress={() => {
              navigation.emit({ type: 'tabLongPress', target: route.key });
              press(); // a long press also selects the tab
            }}
            style={[styles.tab, { width: tabWidth }]}
          >
            <TabTitle
              titles={titles}
              index={index}
              tabWidth={tabWidth}
              position={position}
              style={styles.label}
            />
          </Touchable>
        );
      })}
    </View>
  );
}

const sheet = createThemedStyles(({ primary, card, size }) => ({
  strip: {
    flexDirection: 'row',
    marginBottom: size.m,
    borderRadius: size.button.borderRadius,
    backgroundColor: card,
  },
  partnerStrip: { height: 2 * size.l + 32, overflow: 'hidden' },
  /** Drawn on top of the selected tab's gradient, which would otherwise cover the border. */
  partnerBorder: {
    position: 'absolute',
    inset: 0,
    borderWidth: 2,
    borderColor: 'white',
    borderRadius: size.button.borderRadius,
    pointerEvents: 'none',
  },
  indicator: {
    position: 'absolute',
    top: 0,
    bottom: 0,
    borderRadius: size.button.borderRadius,
    backgroundColor: primary,
  },
  partnerIndicator: { backgroundColor: 'transparent' },
  square: { borderRadius: 0 },
  round: { borderRadius: size.borderRadius },
  tab: {
    alignItems: 'center',
    justifyContent: 'center',
    paddingVertical: 14,
    borderRadius: size.button.borderRadius,
  },
  label: { ...ibmWeights.semibold, fontSize: 16, lineHeight: 20 },
}));
