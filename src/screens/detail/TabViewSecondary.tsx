import { View } from 'react-native';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { Fonts } from '#/ui/theme/typography';
import { AddEffectButton } from './AddEffectButton';
import { TabBar, useTabSelection } from './TabBar';
import { cutsTexts, type TabViewProps } from './TabView';

const TAB_WIDTH = 80;

type TabViewSecondaryProps = Pick<TabViewProps, 'tabs' | 'initialTabIndex' | 'navigateToAddEffect'> &
  Required<Pick<TabViewProps, 'onActive'>>;

/** Two small tabs at the left edge of a card. */
export function TabViewSecondary(props: TabViewSecondaryProps) {
  const { tabs, initialTabIndex = 0, onActive, navigateToAddEffect } = props;
  const [styles, { size }] = useTheme(sheet);
  const selection = useTabSelection({ count: tabs.length, initialTabIndex, onActive });
  const { selected } = selection;
  return (
    <View>
      <TabBar
        {...selection}
        titles={tabs.map(({ title }) => title)}
        tabWidth={TAB_WIDTH}
        height={cutsTexts() ? 2 * size.m + Number(Fonts.labelSecondary.lineHeight) + 2 : undefined}
        barStyle={styles.bar}
        tabStyle={styles.tab}
        titleStyle={styles.title}
      />
      <AddEffectButton isWanted={selected === tabs.length - 1} onPress={navigateToAddEffect} />
      {tabs[selected]?.content}
    </View>
  );
}

const sheet = createThemedStyles(({ size }) => ({
  bar: { width: 2 * TAB_WIDTH, marginTop: size.l, marginLeft: size.l },
  tab: { paddingVertical: size.m },
  title: { ...Fonts.labelSecondary, textTransform: 'none' },
}));
