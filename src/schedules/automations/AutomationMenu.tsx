/*
 * Shows a menu beside an automation's row, from which the user can run or remove the automation.
 * It is laid out off the screen first, slides in once its height is known, and slides out again
 * before the parent hears that it has closed. Removing goes through the same save function as
 * other changes to an automation, with a spinner until the cloud has answered.
 */
import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { ActivityIndicator, Animated, useWindowDimensions, View } from 'react-native';
import { useApi } from '#/communication/cloud/api/ApiProvider';
import { saveAutomation } from '#/control/saveAutomation';
import { logS } from '#/core/logging/log';
import { clamp } from '#/core/numbers';
import { describeFailure } from '#/core/requests/request';
import { PreviewIcon, TrashIcon } from '#/icons';
import { MenuEntry } from '#/ui/MenuEntry';
import { useNativeDriver } from '#/ui/motion';
import { Overlay } from '#/ui/Overlay';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { showAutomationFailure } from './showAutomationFailure';

const DIMMING = 0.4;
/**
 * Serves as both the menu's width and the distance it slides. If the two differed, part of the
 * menu could stay visible after closing.
 */
const WIDTH = 260;
const MARGIN = 16;

interface AutomationMenuProps {
  id: string;
  name: string;
  /** The top edge of the automation's row on the screen, in pixels. */
  top: number;
  /**
   * Called when the slide out has ended, not when the user presses, so the parent should keep the
   * menu mounted until then.
   */
  onClose(): void;
}

export function AutomationMenu({ id, name, top, onClose }: AutomationMenuProps) {
  const { t } = useTranslation();
  const [styles, { text, primary, button }] = useTheme(sheet);
  const { height } = useWindowDimensions();
  const { runAutomation } = useApi();
  // Starts at 260, which puts the menu just beyond the right edge. The state keeps one animated
  // value across renders.
  const [offset] = useState(() => new Animated.Value(WIDTH));
  const slideTo = (toValue: number) => Animated.timing(offset, { toValue, duration: 200, useNativeDriver });
  const [menuHeight, setMenuHeight] = useState(0);
  const [isOpen, setIsOpen] = useState(true);
  const [isRemoving, setIsRemoving] = useState(false);
  // The height is 0 until the first layout. The effect depends on this boolean and not on the
  // height, so a later change in height doesn't start the slide again.
  const isMeasured = menuHeight > 0;
  useEffect(() => {
    if (isMeasured) slideTo(0).start();
  }, [isMeasured]);
  const close = () => {
    setIsOpen(false);
    slideTo(WIDTH).start(onClose);
  };

  const run = () => {
    // A failed run is only logged, while a failed removal is shown to the user.
    runAutomation({ id }).catch((failure) => logS('AutomationMenu', describeFailure(failure).message));
  };
  const remove = async () => {
    // While this is set, the entry has no press handler, so a second press can't start another
    // removal.
    setIsRemoving(true);
    try {
      // Returning undefined in place of the automation is what removes it.
      await saveAutomation(id, () => undefined);
    } catch (failure) {
      showAutomationFailure(failure);
    }
    // The failure is caught above, so this line is reached either way and the entry can be pressed
    // again after a refusal.
    setIsRemoving(false);
  };

  // The top edge follows the row but stays within the margins. On a screen 800 high, a menu 120
  // high may start between 16 and 664, so a row at 750 gets its menu at 664.
  return (
    <Overlay isVisible={isOpen} onClose={close} label={name} dimming={DIMMING}>
      <Animated.View
        onLayout={({ nativeEvent }) => setMenuHeight(nativeEvent.layout.height)}
        style={[
          styles.menu,
          { top: clamp(top, MARGIN, height - menuHeight - MARGIN), transform: [{ translateX: offset }] },
        ]}
      >
        <MenuEntry
          label={t('automation:run_preview')}
          icon={<PreviewIcon iconColor={button.text} backgroundColor={primary} />}
          divider
          onPress={run}
        />
        <MenuEntry
          label={t('automation:remove_automation')}
          icon={
            isRemoving ? (
              <View style={styles.busy}>
                <ActivityIndicator color={text} />
              </View>
            ) : (
              <TrashIcon />
            )
          }
          onPress={isRemoving ? undefined : remove}
        />
      </Animated.View>
    </Overlay>
  );
}

const sheet = createThemedStyles(({ cardSecondary, size }) => ({
  menu: {
    position: 'absolute',
    right: 0,
    width: WIDTH,
    borderTopLeftRadius: size.m,
    borderBottomLeftRadius: size.m,
    backgroundColor: cardSecondary,
  },
  busy: { width: 32, height: 32, justifyContent: 'center' },
}));
