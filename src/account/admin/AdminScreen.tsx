import { type NavigationProp, useNavigation } from '@react-navigation/native';
import { useTranslation } from 'react-i18next';
import { ActivityIndicator } from 'react-native';
import { useSelector } from 'react-redux';
import { getFinished, introActions } from '#/core/account/introSlice';
import { appActions, getCloudOnly, getIsVanteriBlackSkinUser, getThemesFromConfig } from '#/core/appSlice';
import { appAsyncStorage } from '#/core/appStorage';
import { useDebugStore } from '#/core/debugStore';
import {
  EnvironmentType,
  LOCAL_API_ADRESS_KEY,
  LOCAL_API_MQTT_PORT_KEY,
  LOCAL_API_PORT_KEY,
} from '#/core/environment';
import type { AppScreens } from '#/core/navigation/navigation';
import { AdminRoute, SettingRoute } from '#/core/navigation/routes';
import { dispatch, getState } from '#/core/store/storeAccess';
import { getDefaultThemeByDeviceColorScheme } from '#/core/themes/navigationTheme';
import { ThemeVariants } from '#/core/themes/themeVariants';
import { useUpdateQueueLength } from '#/firmware/updateQueueStore';
import { getColorScheme } from '#/platform/device';
import { RowCard } from '#/ui/RowCard';
import { defaultStyleSheetFactory, useTheme } from '#/ui/theme/createThemedStyles';
import { useSkinChange } from '#/ui/theme/useSkinChange';
import { useUserTask } from '#/ui/useUserTask';
import { SettingsFrame } from '../settings/SettingsFrame';
import { adminHeading } from './adminHeading';
import { BuildInfo } from './BuildInfo';
import { changeEnvironment } from './changeEnvironment';
import { toggleRow } from './toggleRow';
import { useEnvironmentInfo } from './useEnvironmentInfo';

const read = async (key: string) => (await appAsyncStorage.getItem(key)) ?? '';

export function AdminScreen() {
  const { t } = useTranslation();
  const { navigate } = useNavigation<NavigationProp<AppScreens>>();
  const environmentInfo = useEnvironmentInfo();
  const waitingUpdates = useUpdateQueueLength();
  const { isDebug, toggleIsDebugState } = useDebugStore();
  const { run: switchEnvironment } = useUserTask(changeEnvironment);

  const selectEnvironment = () =>
    navigate(SettingRoute.LIST, {
      header: adminHeading('Select API'),
      list: [EnvironmentType.test, EnvironmentType.production, EnvironmentType.local].map((name) => ({
        label: name,
        hint: name,
        active: name === environmentInfo.environment,
        onPress: () => void switchEnvironment(name),
      })),
    });
  const { run: openLocalApi } = useUserTask(async () =>
    navigate(AdminRoute.LOCAL_API_CONFIG, {
      ipAdress: await read(LOCAL_API_ADRESS_KEY),
      mqttPort: await read(LOCAL_API_MQTT_PORT_KEY),
      port: await read(LOCAL_API_PORT_KEY),
    }),
  );

  return (
    <SettingsFrame {...adminHeading('Configurations')}>
      <RowCard
        rows={[
          { label: 'Select API', rightElement: environmentInfo.environment, onPress: selectEnvironment },
          { label: 'Set Local API config', onPress: () => void openLocalApi() },
          {
            label: 'Updates',
            rightElement: waitingUpdates > 0 ? String(waitingUpdates) : 'none',
            onPress: () => navigate(AdminRoute.UPDATES),
          },
          {
            label: t('setting:language'),
            rightElement: t(`locale:${environmentInfo.language}`),
            onPress: () => navigate(SettingRoute.LANGUAGE),
          },
          { label: 'Virtual device', onPress: () => navigate(AdminRoute.VIRTUAL_DEVICE) },
          toggleRow('Intro', useSelector(getFinished), (value) => dispatch(introActions.finished(value))),
          toggleRow('Enable debug', isDebug, toggleIsDebugState),
          toggleRow('Cloud only connections', useSelector(getCloudOnly), (value) =>
            dispatch(appActions.setCloudOnly(value)),
          ),
          usePartnerSkinRow(),
        ]}
      />
      <BuildInfo {...environmentInfo} />
    </SettingsFrame>
  );
}

/**
 * Returns the row that turns the partner Vanteri's skin on or off. While it is on, the user counts as a customer of the
 * partner.
 */
function usePartnerSkinRow() {
  const [, { accent }] = useTheme(defaultStyleSheetFactory);
  const isPartnerUser = useSelector(getIsVanteriBlackSkinUser);
  const changeSkin = useSkinChange();
  const { run: change, isBusy } = useUserTask(async (value: boolean) => {
    const id = value ? ThemeVariants.VANTERI : getDefaultThemeByDeviceColorScheme(getColorScheme()).id;
    if (!getThemesFromConfig(getState()).some((theme) => theme.id === id)) return;
    if (await changeSkin(id)) dispatch(appActions.setIsVanteriBlackSkinUser(value));
  });
  const row = toggleRow('Vanteri Black Skin', isPartnerUser, (value) => void change(value));
  return isBusy ? { ...row, rightElement: <ActivityIndicator color={accent} /> } : row;
}
