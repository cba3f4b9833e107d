import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { Fonts } from '#/ui/theme/typography';
import { needsFixedTabHeight, TabView, type TabViewProps } from './TabView';

const TAB_WIDTH = 80;

type TabViewSecondaryProps = Pick<TabViewProps, 'tabs' | 'initialTabIndex' | 'navigateToAddEffect'> &
  Required<Pick<TabViewProps, 'onActive'>>;

/** Two small tabs at the left edge of a card. */
export function TabViewSecondary(props: TabViewSecondaryProps) {
  const [styles, { size }] = useTheme(sheet);
  return (
    <TabView
      {...props}
      bar={{
        tabWidth: TAB_WIDTH,
        height: needsFixedTabHeight() ? 2 * size.m + Number(Fonts.labelSecondary.lineHeight) + 2 : undefined,
        barStyle: styles.bar,
        tabStyle: styles.tab,
        titleStyle: styles.title,
      }}
    />
  );
}

const sheet = createThemedStyles(({ size }) => ({
  bar: { width: 2 * TAB_WIDTH, marginTop: size.l, marginLeft: size.l },
  tab: { paddingVertical: size.m },
  title: { ...Fonts.labelSecondary, textTransform: 'none' },
}));
