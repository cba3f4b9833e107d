/*
 * Shows one of three views: a question about the camera permission, a notice that the cloud gave
 * no answer, or the camera itself. Scanned codes go to `useFilterScan`, and the outcome either
 * stays here as the notice or goes to the caller through `onResult`.
 */
import { useIsFocused } from '@react-navigation/native';
import { useState, useSyncExternalStore } from 'react';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { type FilterScan, useFilterScan } from '#/control/appliances/useFilterScan';
import { warnS } from '#/core/logging/log';
import { getAppState, onAppStateChange } from '#/platform/appState';
import { Camera, useCameraPermission } from '#/platform/camera';
import { Box } from '#/ui/Box';
import { Button } from '#/ui/Button';
import { Paragraph } from '#/ui/Paragraph';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';

interface FilterCameraProps {
  localDeviceId: string;
  onResult(result: FilterScan): void;
}

/** Scans a filter's code, and assigns the filter to the purifier. The camera is off while this view is hidden. */
export function FilterCamera({ localDeviceId, onResult }: FilterCameraProps) {
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  const isFocused = useIsFocused();
  // Subscribes to the app's state, so that the camera also stops when the app goes to the
  // background while this screen keeps its focus.
  const isInFront = useSyncExternalStore(onAppStateChange, getAppState) === 'active';
  const { isBusy, scan } = useFilterScan(localDeviceId);
  const [isAllowed, requestPermission] = useCameraPermission();
  const [isCloudUnreachable, setIsCloudUnreachable] = useState(false);
  const question = (text: string, answer: string, onPress: () => void) => (
    <Box style={[styles.frame, styles.question]}>
      <Paragraph center text={text} />
      <Button text={answer} onPress={onPress} />
    </Box>
  );
  // Only an explicit `false` leads to the question. While the permission is undecided, the frame
  // below stays empty.
  if (isAllowed === false)
    return question(
      t('air_puvra:camera_not_allowed'),
      t('air_puvra:allow_camera'),
      () => void requestPermission(),
    );
  // This replaces the camera, so nothing is scanned until the button clears the flag.
  if (isCloudUnreachable)
    return question(t('air_puvra:filter_not_checked'), t('onboarding:try_again'), () =>
      setIsCloudUnreachable(false),
    );
  return (
    <View style={styles.frame}>
      {isAllowed && (
        <Camera
          isActive={isFocused && isInFront && !isBusy}
          onError={(error) => warnS('FilterCamera', 'The camera failed', error)}
          onCodes={async (codes) => {
            // `isBusy` turns the camera off during a check. A result without a value changes
            // nothing, and scanning goes on. A code that isn't found is still a result, so the
            // caller gets it.
            const result = await scan(codes);
            if (result === 'unreachable') setIsCloudUnreachable(true);
            else if (result) onResult(result);
          }}
        />
      )}
    </View>
  );
}

const sheet = createThemedStyles(({ size }) => ({
  frame: { height: 300, borderRadius: 20, overflow: 'hidden' },
  question: { flexDirection: 'column', justifyContent: 'center', gap: size.xl, paddingHorizontal: size.xl },
}));
