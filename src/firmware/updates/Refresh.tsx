import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Animated } from 'react-native';
import { actionHeader } from '#/ui/layouts/headerConfig';
import { useNativeDriver } from '#/ui/motion';
import { Touchable } from '#/ui/Touchable';
import { defaultStyleSheetFactory, useTheme } from '#/ui/theme/createThemedStyles';
import { RefreshIcon } from './updateIcons';
import { useCheckForUpdates } from './useCheckForUpdates';

const SIZE = 28;
const TURN = 1000;

/** The button that checks all devices for updates. It does nothing while a device is being updated. */
function Refresh() {
  const { checkForUpdates, isUpdating } = useCheckForUpdates();
  const { t } = useTranslation();
  const [, { accent, disabled }] = useTheme(defaultStyleSheetFactory);
  const [turn] = useState(() => new Animated.Value(0));
  const rotate = turn.interpolate({ inputRange: [0, 1], outputRange: ['0deg', '360deg'] });

  function refresh() {
    void checkForUpdates();
    turn.setValue(0);
    Animated.timing(turn, { toValue: 1, duration: TURN, useNativeDriver }).start();
  }

  return (
    <Touchable reach={8} accessibilityLabel={t('update:cta_check')} busy={isUpdating} onPress={refresh}>
      <Animated.View style={{ transform: [{ rotate }] }}>
        <RefreshIcon width={SIZE} height={SIZE} iconColor={isUpdating ? disabled : accent} />
      </Animated.View>
    </Touchable>
  );
}

export const refreshHeader = actionHeader('arrow', <Refresh />);
