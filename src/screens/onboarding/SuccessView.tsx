import { type NavigationProp, useNavigation } from '@react-navigation/native';
import { useTranslation } from 'react-i18next';
import { DONE } from '#/animations';
import { AnimationView } from '#/animations/AnimationView';
import { appActions, getIsVanteriBlackSkinUser, getThemesFromConfig } from '#/core/appSlice';
import type { AppScreens } from '#/core/navigation/navigation';
import { RoomRoute, Route } from '#/core/navigation/routes';
import { dispatch, getState } from '#/core/store/storeAccess';
import { ThemeVariants } from '#/core/themes/themeVariants';
import { getDeviceList } from '#/devices/devicesSlice';
import { Button } from '#/ui/Button';
import { useThemeManager } from '#/ui/theme/themeManager';
import { useSkinChange } from '#/ui/theme/useSkinChange';
import { useUserTask } from '#/ui/useUserTask';
import { StepLayout } from './StepLayout';
import type { StepProps } from './StepProps';
import { syncNewDevice } from './syncNewDevice';

export function SuccessView({ context }: StepProps) {
  const { t } = useTranslation();
  const navigation = useNavigation<NavigationProp<AppScreens>>();
  const welcomePartner = usePartnerWelcome();
  const { unit_id, product_id } = context.device;
  const { run, isBusy } = useUserTask(async () => {
    await syncNewDevice(unit_id);
    openDevices(navigation);
    if (product_id.startsWith('@pmr.vanteri.black')) welcomePartner();
  });
  return (
    <StepLayout headline={t('pairing:success_subtitle')} paragraph={t('pairing:success_text')}>
      <AnimationView source={DONE} style={{ alignSelf: 'center' }} />
      <Button text={t('onboarding:finish_setup')} loading={isBusy} onPress={() => void run()} />
    </StepLayout>
  );
}

/** Opens the list of devices on the existing tabs, instead of adding another screen with tabs. */
function openDevices(navigation: NavigationProp<AppScreens>): void {
  const params = { screen: Route.DEVICE_GROUP_ROOM, params: { screen: RoomRoute.DEVICES } };
  navigation.dispatch({
    type: 'NAVIGATE',
    payload: { name: Route.TAB, params: { screen: Route.DEVICES_GROUPS_ROOMS, params }, pop: true },
  });
}

/** Returns a function that applies the skin of the partner Vanteri if the user has only Vanteri's devices. */
function usePartnerWelcome(): () => void {
  const { themeId } = useThemeManager();
  const changeSkin = useSkinChange();
  return () => {
    const { VANTERI } = ThemeVariants;
    const hasOwnDevices = getDeviceList(getState()).some(({ productId }) => productId.startsWith('@tovra'));
    const isOffered = getThemesFromConfig(getState()).some(({ id }) => id === VANTERI);
    if (themeId !== VANTERI && !hasOwnDevices && isOffered) void changeSkin(VANTERI);
    if (!getIsVanteriBlackSkinUser(getState())) dispatch(appActions.setIsVanteriBlackSkinUser(true));
  };
}
