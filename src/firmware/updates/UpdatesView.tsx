import { useEffect } from 'react';
import { useTranslation } from 'react-i18next';
import { useSelector } from 'react-redux';
import { getLastCheckForUpdates } from '#/core/appSlice';
import { getState } from '#/core/store/storeAccess';
import { getDeviceList } from '#/devices/devicesSlice';
import { formatShortDate } from '#/i18n/dates';
import { Header } from '#/ui/Header';
import { SpanFormatter } from '#/ui/SpanFormatter';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { useUpdateQueueLength, useUpdateQueueStore } from '../updateQueueStore';
import { UpdateList } from './UpdateList';
import { useCheckForUpdates } from './useCheckForUpdates';

export function UpdatesView() {
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  const texts = useTexts();
  useEffect(() => {
    // The app checks for updates automatically some seconds after its start. Users who open this screen earlier don't
    // have to wait for that.
    void useUpdateQueueStore.getState().refreshIfNeeded(getDeviceList(getState()));
  }, []);
  return (
    <>
      <Header
        overline={t('setting:overline')}
        headline={t('update:headline')}
        paragraph={texts.map((text) => (
          <SpanFormatter key={text} data={text} wrapperStyle={styles.paragraph} />
        ))}
      />
      <UpdateList />
    </>
  );
}

function useTexts(): string[] {
  const { t } = useTranslation();
  const { isUpdating } = useCheckForUpdates();
  const hasUpdates = useUpdateQueueLength() > 0;
  const lastCheck = useSelector(getLastCheckForUpdates);
  const { isRefreshing, lastRefresh } = useUpdateQueueStore();
  const date = lastCheck ? formatShortDate(lastCheck) : '-';
  if (isUpdating) return [t('update:paragraph_highlighted')];
  const news = hasUpdates ? [t('update:paragraph')] : [];
  if (lastRefresh === 'failed') return [...news, t('update:check_failed', { date })];
  if (hasUpdates) return news;
  if (isRefreshing || !lastRefresh) return [t('update:checking')];
  return [t('update:paragraph_up_to_date', { date })];
}

const sheet = createThemedStyles(() => ({
  paragraph: { marginTop: 10 },
}));
