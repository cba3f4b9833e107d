/*
 * Lists the saved voice shortcuts as colored tiles and leads to the form for a new one. The list
 * is read whenever the screen gets focus, so a shortcut added in the form appears on return. It is
 * read again when the dialog opened from a tile reports back.
 */
import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useWindowDimensions, View } from 'react-native';
import { hexToRgb } from '#/core/colors/colorTexts';
import { isDeepEqual } from '#/core/isDeepEqual';
import { warnS } from '#/core/logging/log';
import { navigate } from '#/core/navigation/navigation';
import { SettingRoute } from '#/core/navigation/routes';
import { AddButton, EditIcon } from '#/icons';
import { type SavedShortcut, type ShortcutRecord, voiceShortcuts } from '#/platform/voiceShortcuts';
import { AnimatedScaleAndRotateIcon } from '#/ui/AnimatedIcon';
import { Box } from '#/ui/Box';
import { Header } from '#/ui/Header';
import { Label } from '#/ui/Label';
import { backHeader } from '#/ui/layouts/headerConfig';
import { ModalLayout } from '#/ui/layouts/ModalLayout';
import { preDefinedScreenBehaviorCombinations } from '#/ui/layouts/screenBehavior';
import { Touchable } from '#/ui/Touchable';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';

/** Shows the shortcuts that the phone's voice service has stored. */
export function SiriShortcutsScreen() {
  const { t } = useTranslation();
  const [styles, { primary, button }] = useTheme(sheet);
  const [shortcuts, setShortcuts] = useState<SavedShortcut[]>([]);
  // Without dependencies its identity stays the same; otherwise useFocusEffect would run it again
  // after each render. The body returns nothing, because useFocusEffect accepts only a cleanup
  // function as a result.
  const refresh = useCallback(() => {
    // An equal answer keeps the old array, which spares a new render. A failed read leaves the
    // shown list as it is.
    voiceShortcuts?.getSavedShortcuts().then(
      (saved) => setShortcuts((shown) => (isDeepEqual(shown, saved) ? shown : saved)),
      (error) => warnS('SiriShortcutsScreen', 'The shortcuts could not be read', error),
    );
  }, []);
  useFocusEffect(refresh);

  return (
    <ModalLayout headerConfig={backHeader} screenBehavior={preDefinedScreenBehaviorCombinations.scroll}>
      <Header overline={t('setting:overline')} headline={t('siri:siri_shortcuts')} />
      <View style={styles.tiles}>
        {shortcuts.map((shortcut) => (
          <SiriShortcutTile key={shortcut.identifier} shortcut={shortcut} onChange={refresh} />
        ))}
      </View>
      <Touchable
        accessibilityLabel={t('siri:suggest_shortcuts')}
        style={styles.add}
        onPress={() => navigate(SettingRoute.ADD_SIRI_SHORTCUT)}
      >
        <AddButton backgroundColor={primary} iconColor={button.text} />
      </Touchable>
    </ModalLayout>
  );
}

/**
 * Draws a number from 0 to 0xfffffe and pads it to six digits, so 255 becomes #0000ff. A draw
 * equal to the background is repeated, because the tile could not be seen on it.
 */
function pickColor(background: string): string {
  const color = `#${Math.floor(Math.random() * 0xffffff)
    .toString(16)
    .padStart(6, '0')}`;
  return color.toUpperCase() === background.toUpperCase() ? pickColor(background) : color;
}

const isDark = (color: string): boolean => {
  // A mean of 150 or more counts as light. Pure red gives (255 + 0 + 0) / 3 = 85, so the text on
  // it is white.
  const { red, green, blue } = hexToRgb(color)!;
  return (red + green + blue) / 3 < 150;
};

/** Removes fields without a value, because the voice service refuses them. */
const withoutEmpty = (record: ShortcutRecord) =>
  Object.fromEntries(
    Object.entries(record).filter(([, value]) => value != null),
  ) as unknown as ShortcutRecord;

function SiriShortcutTile({ shortcut, onChange }: { shortcut: SavedShortcut; onChange(): void }) {
  const { phrase, options } = shortcut;
  const [styles, { primary, button, background }] = useTheme(sheet);
  const { width } = useWindowDimensions();
  // Kept between renders, so that a tile does not change color when the list is read again or the
  // window is resized.
  const color = useMemo(() => pickColor(background), [background]);
  // Two tiles fit in a row: at a window width of 400 each takes (400 - 58) * 0.5 = 171, which
  // leaves 58 free. The edit icon does nothing for a shortcut without options, as there is no
  // record to present.
  return (
    <Box style={[styles.tile, { backgroundColor: color, width: (width - 40 - 18) * 0.5 }]}>
      <Label
        numberOfLines={1}
        text={phrase}
        style={[styles.phrase, { color: isDark(color) ? 'white' : 'black' }]}
      />
      <AnimatedScaleAndRotateIcon
        duration={1000}
        accessibilityLabel={phrase}
        onPress={() => options && voiceShortcuts?.present(withoutEmpty(options), onChange)}
      >
        <EditIcon backgroundColor={primary} iconColor={button.text} />
      </AnimatedScaleAndRotateIcon>
    </Box>
  );
}

const sheet = createThemedStyles(({ size }) => ({
  tiles: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'space-between' },
  tile: { alignItems: 'center', gap: size.m, marginBottom: size.l },
  phrase: { flex: 1 },
  add: { alignSelf: 'center' },
}));
