import { type ReactNode, useCallback, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { navigate } from '#/core/navigation/navigation';
import { Route } from '#/core/navigation/routes';
import { readFontScale } from '#/platform/fontScale';
import { MenuEntry } from '#/ui/MenuEntry';
import { Overlay } from '#/ui/Overlay';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { getMenuEntries } from './menuEntries';
import { MenuContext } from './useMenu';

const DIMMING = 0.4;
/** The menu's distance from the status bar, in pixels, so that its caret touches the button in the heading. */
const MENU_TOP = 74;

/** Renders the menu of the "Add" button on top of all screens. `useMenu` opens it. */
export function MenuProvider({ children }: { children: ReactNode }) {
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  const { top } = useSafeAreaInsets();
  const [isOpen, setIsOpen] = useState(false);
  const [routeName, setRouteName] = useState<string>(Route.DEVICE_GROUP_ROOM);
  const hide = useCallback(() => setIsOpen(false), []);
  const menu = useMemo(
    () => ({
      show(name: string) {
        setRouteName(name);
        setIsOpen(true);
      },
      hide,
    }),
    [hide],
  );
  const entries = getMenuEntries(routeName);

  return (
    <MenuContext value={menu}>
      {children}
      <Overlay isVisible={isOpen} onClose={hide} label={t('common:add')} dimming={DIMMING}>
        <View accessibilityLiveRegion="polite" style={[styles.menu, { top: top + MENU_TOP }]}>
          <View style={styles.caret} />
          {entries.map(({ label, icon, route }, index) => (
            <MenuEntry
              key={label}
              label={t(label)}
              icon={icon}
              divider={index < entries.length - 1}
              onPress={() => {
                hide();
                navigate(route);
              }}
            />
          ))}
        </View>
      </Overlay>
    </MenuContext>
  );
}

const sheet = createThemedStyles(({ cardSecondary, size }) => ({
  menu: {
    position: 'absolute',
    right: 10,
    // Grows with the text size, because wrapped texts would push the last entry off the screen in landscape.
    width: 250 * readFontScale(),
    maxWidth: '94%',
    padding: 5,
    borderRadius: size.m,
    backgroundColor: cardSecondary,
  },
  /** Points to the middle of the button that opened the menu. */
  caret: {
    position: 'absolute',
    top: -4,
    right: 16.5,
    width: 23,
    height: 23,
    backgroundColor: cardSecondary,
    transform: [{ rotate: '45deg' }],
  },
}));
