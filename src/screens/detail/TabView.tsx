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
  /** Built only while its tab is selected. */
  content: ReactNode;
}

export interface TabViewProps {
  tabs: readonly DetailTab[];
  /** Selected at first, and again whenever it changes. */
  initialTabIndex?: number;
  onActive?(index: number): void;
  /** There is no button to add an effect without it. */
  navigateToAddEffect?(): void;
  /** The tab with that button; the last one unless told otherwise. */
  addEffectButtonIndex?: number;
  addEffectButtonVisible?: boolean;
  /** What the tabs leave of the window's width. */
  tabWidthOffset?: number;
  isSmall?: boolean;
  /** Of a bar with a look of its own. */
  bar?: TabBarLook;
}

/** These phones cut the texts of a bar that is as high as its texts. */
export const cutsTexts = () => getPhoneBrand().toLowerCase() === 'oppo';

/** The controls of a device or group, on tabs as wide as the screen. */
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
        height={cutsTexts() ? 2 * size.l + Number(Fonts.label.lineHeight) + 2 : undefined}
        barStyle={styles.bar}
        tabStyle={isSmall ? styles.smallTab : styles.tab}
        titleStyle={styles.title}
        {...props.bar}
      />
      <AddEffectButton
        isWanted={addEffectButtonVisible && selected === addEffectButtonIndex}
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
