import { useIsFocused } from '@react-navigation/native';
import { useEffect } from 'react';
import { useTranslation } from 'react-i18next';
import { FlatList } from 'react-native';
import { useSelector } from 'react-redux';
import type { NewsCard } from '#/core/appConfig/AppConfig';
import { appActions, getConfig, getSpotlightVersion } from '#/core/appSlice';
import { dispatch } from '#/core/store/storeAccess';
import { openAddress } from '#/platform/links';
import { Card } from '#/ui/Card';
import { Header } from '#/ui/Header';
import type { HeaderConfig } from '#/ui/layouts/headerConfig';
import { ScreenLayout } from '#/ui/layouts/ScreenLayout';

const blankHeader: HeaderConfig = { variant: 'blankHeader' };

/** Shows the maker's news, and removes the badge for unread news from the tab. */
export function SpotlightScreen() {
  const { t } = useTranslation();
  const { spotlightProducts } = useSelector(getConfig);
  useMarkAsSeen();
  return (
    <ScreenLayout headerConfig={blankHeader} containerStyle={{ marginBottom: 0 }}>
      <FlatList
        data={spotlightProducts}
        keyExtractor={({ id }) => String(id)}
        renderItem={({ item }) => <News card={item} />}
        ListHeaderComponent={<Header headline={t('explore:overline')} />}
        initialNumToRender={3}
        showsVerticalScrollIndicator={false}
      />
    </ScreenLayout>
  );
}

function News({ card: { title, description, imageURL, iconName, shopURL } }: { card: NewsCard }) {
  const open = shopURL ? () => void openAddress(shopURL).catch(() => {}) : undefined; // users see that nothing opens
  return (
    <Card {...{ title, description, imageURL, iconName }} titleLine={2} onPress={open} onIconPress={open} />
  );
}

/** Marks the news as seen, but only while the tab is visible. Tabs stay rendered when the user has left them. */
function useMarkAsSeen(): void {
  const isVisible = useIsFocused();
  const seen = useSelector(getSpotlightVersion);
  const { currentSpotlightVersion: current = 1 } = useSelector(getConfig);
  useEffect(() => {
    if (isVisible && seen !== current) dispatch(appActions.setSpotlightVersion(current));
  }, [isVisible, seen, current]);
}
