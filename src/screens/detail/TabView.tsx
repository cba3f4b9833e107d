import type { ReactNode } from 'react';
import { useWindowDimensions, View } from 'react-native';
import { getPhoneBrand } from '#/platform/phoneBrand';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { Fonts, ibmWeights } from '#/ui/theme/typography';
import { TILE_SPACING } from '#/ui/tileSpacing';
import { AddEffectButton } from './AddEffectButton';
import { TabBar, type TabBarLook, useTabSelection } from './TabBar';

export interface DetailTab {
  title: string;
  /** Rendered only while its tab is selected. */
  content: ReactNode;
}

export interface TabViewProps {
  tabs: readonly DetailTab[];
  /** The tab to select at first, and whenever this value changes. */
  initialTabIndex?: number;
  onActive?(index: number): void;
  /** Opens the editor for a new effect. Without this function, there is no button for it. */
  navigateToAddEffect?(): void;
  /** The tab with the button for a new effect. By default, the last tab. */
  addEffectButtonIndex?: number;
  addEffectButtonVisible?: boolean;
  /** The part of the window's width that the tabs don't use, in pixels. */
  tabWidthOffset?: number;
  isSmall?: boolean;
  bar?: TabBarLook;
}

/** Without a fixed height, Oppo phones cut off the titles. */
export const needsFixedTabHeight = () => getPhoneBrand().toLowerCase() === 'oppo';

/** Shows the controls of a device or group on tabs that fill the width of the screen. */
export function TabView(props: TabViewProps) {
  const { tabs, initialTabIndex = 0, onActive, navigateToAddEffect, isSmall } = props;
  const { addEffectButtonIndex = tabs.length - 1, addEffectButtonVisible = true } = props;
  const { tabWidthOffset = TILE_SPACING } = props;
  const [styles, { size }] = useTheme(sheet);
  const { width } = useWindowDimensions();
  const selection = useTabSelection({ count: tabs.length, initialTabIndex, onActive });
  const { selected } = selection;

  return (
    <View>
      <TabBar
        {...selection}
        titles={tabs.map(({ title }) => title)}
        tabWidth={Math.ceil((width - tabWidthOffset) / tabs.length)}
        height={needsFixedTabHeight() ? 2 * size.l + Number(Fonts.label.lineHeight) + 2 : undefined}
        barStyle={styles.bar}
        tabStyle={isSmall ? styles.smallTab : styles.tab}
        titleStyle={styles.title}
        {...props.bar}
      />
      <AddEffectButton
        isVisible={addEffectButtonVisible && selected === addEffectButtonIndex}
        onPress={navigateToAddEffect}
      />
      {tabs[selected]?.content}
    </View>
  );
}

const sheet = createThemedStyles(({ size }) => ({
  bar: { marginBottom: size.l },
  tab: { paddingVertical: 14 },
  smallTab: { paddingVertical: 6 },
  title: { ...ibmWeights.semibold, fontSize: 16, lineHeight: 20, textTransform: 'capitalize' },
}));
