import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Animated, useWindowDimensions } from 'react-native';
import { useApi } from '#/communication/cloud/api/ApiProvider';
import { saveAutomation } from '#/control/saveAutomation';
import { logS } from '#/core/logging/log';
import { clamp } from '#/core/numbers';
import { describeFailure } from '#/core/requests/request';
import { PreviewIcon, TrashIcon } from '#/icons';
import { MenuEntry } from '#/ui/MenuEntry';
import { Overlay } from '#/ui/Overlay';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { showAutomationFailure } from './showAutomationFailure';

const DIMMING = 0.4;
const WIDTH = 260;
const ENTRY_HEIGHT = 64;
const MARGIN = 16;

interface AutomationMenuProps {
  id: string;
  name: string;
  /** Where its row begins on the screen. */
  top: number;
  onClose(): void;
}

/** What can be done with an automation besides editing it. It opens beside its row. */
export function AutomationMenu({ id, name, top, onClose }: AutomationMenuProps) {
  const { t } = useTranslation();
  const [styles, { text, background }] = useTheme(sheet);
  const { height } = useWindowDimensions();
  const { runAutomation } = useApi();
  const [aside] = useState(() => new Animated.Value(WIDTH));
  useEffect(() => {
    Animated.timing(aside, { toValue: 0, duration: 200, useNativeDriver: false }).start();
  }, [aside]);

  const run = () => {
    runAutomation({ id }).catch((failure) => logS('AutomationMenu', describeFailure(failure).message));
  };
  const remove = () => {
    saveAutomation(id, () => undefined).catch((failure) => showAutomationFailure(failure));
  };

  return (
    <Overlay isVisible onClose={onClose} label={name} dimming={DIMMING}>
      <Animated.View
        style={[
          styles.menu,
          { top: clamp(top, MARGIN, height - 2 * ENTRY_HEIGHT - MARGIN), transform: [{ translateX: aside }] },
        ]}
      >
        <MenuEntry
          label={t('automation:run_preview')}
          icon={<PreviewIcon iconColor={text} backgroundColor={background} />}
          divider
          onPress={run}
        />
        <MenuEntry label={t('automation:remove_automation')} icon={<TrashIcon />} onPress={remove} />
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
}));
