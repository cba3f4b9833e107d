import { type RouteProp, useRoute } from '@react-navigation/native';
import type { ThunkDispatch, UnknownAction } from '@reduxjs/toolkit';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { SectionList } from 'react-native';
import { useDispatch, useSelector } from 'react-redux';
import type { AppScreens } from '#/core/navigation/navigation';
import type { DeviceSettingsRoute } from '#/core/navigation/routes';
import type { StoreState } from '#/core/store/storeAccess';
import type { DeviceRecord } from '#/devices/devicesSlice';
import { Box } from '#/ui/Box';
import { Button } from '#/ui/Button';
import { Header } from '#/ui/Header';
import { Label } from '#/ui/Label';
import { actionHeader } from '#/ui/layouts/headerConfig';
import { ScreenLayout } from '#/ui/layouts/ScreenLayout';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { type CleaningRun, deleteDeviceHistoryById, getHistory } from './historySlice';

declare module '#/core/navigation/navigation' {
  interface ScreenParams {
    [DeviceSettingsRoute.HISTORY]: { entity: DeviceRecord };
  }
}

/** The data has to be fetched by the code that opens this screen. */
export function HistoryScreen() {
  const { entity } = useRoute<RouteProp<AppScreens, typeof DeviceSettingsRoute.HISTORY>>().params;
  const { cloudDeviceId = '' } = entity;
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  const days = useSelector(getHistory(cloudDeviceId))?.data;
  const sections = useMemo(
    () => Object.entries(days ?? {}).map(([day, data]) => ({ title: day.replaceAll('-', '.'), data })),
    [days],
  );
  const dispatch = useDispatch<ThunkDispatch<StoreState, unknown, UnknownAction>>();
  const clear = (
    <Button
      size="s"
      text={t('vacuum:commands:reset_history')}
      onPress={() => void dispatch(deleteDeviceHistoryById(cloudDeviceId))}
    />
  );
  return (
    <ScreenLayout headerConfig={actionHeader('arrow', clear)} screenBehavior={{ type: 'standart' }}>
      <SectionList
        sections={sections}
        keyExtractor={(_run, index) => String(index)}
        stickySectionHeadersEnabled={false}
        showsVerticalScrollIndicator={false}
        ListHeaderComponent={<Header headline={t('vacuum_settings:history:title')} />}
        renderSectionHeader={({ section }) => <Label small text={section.title} style={styles.day} />}
        renderItem={({ item }) => <HistoryItem {...item} />}
      />
    </ScreenLayout>
  );
}

/** Formats a number from the cloud, which may be a string with trailing zeros. */
const formatNumber = (value: number | string | undefined): string => {
  const number = Number(value ?? Number.NaN);
  return Number.isFinite(number) ? String(number) : '–';
};

export function HistoryItem({ time, cleanedFor, areaCleaned }: CleaningRun) {
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  return (
    <Box style={styles.run}>
      <Label text={`${time} ${t('vacuum_settings:history:clock')}`} />
      <Label
        small
        text={`${formatNumber(cleanedFor)} ${t('vacuum_settings:history:min')}   ${formatNumber(areaCleaned)} m²`}
      />
    </Box>
  );
}

const sheet = createThemedStyles(({ size }) => ({
  day: { marginTop: size.l, marginBottom: size.m },
  run: { flexDirection: 'column', marginBottom: size.m },
}));
