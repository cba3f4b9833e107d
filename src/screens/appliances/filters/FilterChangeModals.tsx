/*
 * Holds the steps of a filter change as separate modal screens. `ScanNewFilterScreen` explains the
 * scan and `ScanNowScreen` performs it; its result leads to `FilterFoundScreen` or
 * `FilterNotFoundScreen`. From the first, the user goes on to the completed screen; from the
 * second, back to the scan. The purifier's id travels in the route params as far as the scan, and
 * the later screens don't need it.
 */
import { type RouteProp, StackActions, useNavigation, useRoute } from '@react-navigation/native';
import { useEffect } from 'react';
import { useTranslation } from 'react-i18next';
import { Image } from 'react-native';
import { AIR_PUVRA_SCAN_QR_CODE, AIR_PUVRA_SCAN_QR_CODE_ERROR } from '#/animations';
import { AnimationView } from '#/animations/AnimationView';
import { warnS } from '#/core/logging/log';
import { type AppScreens, navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { getAppPicture } from '#/icons/appPictures';
import { requestCameraPermission, useBackCamera } from '#/platform/camera';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { FilterCamera } from './FilterCamera';
import { FilterModal } from './FilterModal';

/**
 * Merges into the same interface that `AirPuvraFilterDetailScreen` extends with the two scan
 * routes.
 */
declare module '#/core/navigation/navigation' {
  interface ScreenParams {
    [ModalRoute.FILTER_FOUND]: { modelNo?: string };
  }
}

/** Explains how to register a new filter. */
export function ScanNewFilterScreen() {
  const { localDeviceId } = useRoute<RouteProp<AppScreens, typeof ModalRoute.SCAN_NEW_FILTER>>().params;
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  // Asks while the user reads the explanation, so that the camera can start at once on the next
  // screen. A failure is only logged and doesn't block the button, because `FilterCamera` offers
  // to ask again if the permission is denied.
  useEffect(() => {
    requestCameraPermission().catch((error) =>
      warnS('ScanNewFilterScreen', 'The camera permission could not be requested', error),
    );
  }, []);
  return (
    <FilterModal
      overline={t('air_puvra:filter_replacement:overline')}
      headline={t('air_puvra:scan_new_filter')}
      paragraph={t('air_puvra:scan_new_filter_paragraph')}
      button={{
        text: t('air_puvra:scan_now'),
        onPress: () => navigate(ModalRoute.SCAN_NOW, { localDeviceId }),
      }}
    >
      <AnimationView software source={AIR_PUVRA_SCAN_QR_CODE} style={styles.centred} />
    </FilterModal>
  );
}

/** Scans the code of the new filter. */
export function ScanNowScreen() {
  const { localDeviceId } = useRoute<RouteProp<AppScreens, typeof ModalRoute.SCAN_NOW>>().params;
  const { t } = useTranslation();
  const hasCamera = useBackCamera();
  // Only `false` means that there is no camera. Until the search has an answer, the modal below
  // appears with its headline but without the camera.
  if (hasCamera === false) return <FilterModal headline={t('air_puvra:wizard:no_camera')} hasHelp={false} />;
  return (
    <FilterModal
      overline={t('air_puvra:filter_replacement:overline')}
      headline={t('air_puvra:wizard:please_scan_qr_code')}
      hasHelp={hasCamera}
    >
      {hasCamera && (
        <FilterCamera
          localDeviceId={localDeviceId}
          onResult={(result) => {
            // `filterInfo` can be read only after the check of `isFound`. The scan screen stays
            // beneath the new one, so "Try again" can go back to it; its camera is off meanwhile,
            // because it has lost the focus.
            if (result.isFound) navigate(ModalRoute.FILTER_FOUND, { modelNo: result.filterInfo.modelNo });
            else navigate(ModalRoute.FILTER_NOT_FOUND);
          }}
        />
      )}
    </FilterModal>
  );
}

/**
 * Confirms the scan. The button leads on to the loyalty progress, while closing skips that step
 * and returns to the first screen of the stack.
 */
export function FilterFoundScreen() {
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  const navigation = useNavigation();
  return (
    <FilterModal
      overline={t('air_puvra:filter_replacement:overline')}
      headline={t('air_puvra:filter_replacement:air_filter_detected')}
      paragraph={t('air_puvra:filter_replacement:filter_detected_paragraph')}
      onClose={() => navigation.dispatch(StackActions.popToTop())}
      button={{ text: t('common:next'), onPress: () => navigate(ModalRoute.FILTER_CHANGE_COMPLETED) }}
    >
      <Image source={getAppPicture('pq3_filter')} resizeMode="contain" style={styles.filter} />
    </FilterModal>
  );
}

/**
 * The two ways out differ: the button goes back one screen, to the scan, while closing gives up
 * the whole filter change.
 */
export function FilterNotFoundScreen() {
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  const navigation = useNavigation();
  return (
    <FilterModal
      overline={t('common:error')}
      headline={t('air_puvra:filter_not_found')}
      paragraph={t('air_puvra:filter_not_found_paragraph')}
      onClose={() => navigation.dispatch(StackActions.popToTop())}
      button={{ text: t('onboarding:try_again'), onPress: () => navigation.goBack() }}
    >
      <AnimationView software source={AIR_PUVRA_SCAN_QR_CODE_ERROR} style={styles.centred} />
    </FilterModal>
  );
}

/**
 * Both animations share `centred`. The filter's picture has a fixed square of 240, in which
 * `contain` keeps its proportions.
 */
const sheet = createThemedStyles(() => ({
  centred: { alignSelf: 'center' },
  filter: { alignSelf: 'center', width: 240, height: 240 },
}));
