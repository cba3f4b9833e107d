/*
 * Shows the welcome page of Music Sync with a checkbox for not showing it again. The checkbox
 * keeps no state: a press toggles a flag in the store, and the selector brings the new value back.
 * The flag has no effect on the page while it is open, so ticking the box doesn't close it.
 */
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { useSelector } from 'react-redux';
import { dispatch } from '#/core/store/storeAccess';
import { getWelcomeScreenSkipState, musicSyncActions } from '#/devices/effects/musicSyncSlice';
import { CheckBoxBaseComponent } from '#/ui/CheckBoxBaseComponent';
import { EmptyListView, Location } from '#/ui/emptyList/EmptyListView';
import { Header } from '#/ui/Header';
import { closeHeader } from '#/ui/layouts/headerConfig';
import { ModalLayout } from '#/ui/layouts/ModalLayout';
import { preDefinedScreenBehaviorCombinations } from '#/ui/layouts/screenBehavior';
import { Paragraph } from '#/ui/Paragraph';
import { Touchable } from '#/ui/Touchable';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';

/** Explains what Music Sync needs. Opens before the Music Sync screen, unless the user has opted out. */
export function MusicSyncWelcomeScreen() {
  const { t } = useTranslation();
  return (
    <ModalLayout headerConfig={closeHeader} screenBehavior={preDefinedScreenBehaviorCombinations.scroll}>
      <Header center overline={t('music_sync:overline')} headline={t('music_sync:headline_welcome')} />
      <EmptyListView location={Location.musicSyncSupported} />
      <SkipMusicSyncWelcomeInfo />
    </ModalLayout>
  );
}

/**
 * Connects the checkbox to the store. The action carries no value but inverts the flag, so it must
 * be dispatched exactly once per press, and a second press restores the former state.
 */
function SkipMusicSyncWelcomeInfo() {
  const [styles] = useTheme(sheet);
  const isSkipped = useSelector(getWelcomeScreenSkipState);
  return (
    <View style={styles.skip}>
      <DontShowMeAgain
        value={isSkipped}
        onPress={() => dispatch(musicSyncActions.toggleWelcomeScreenSkipState())}
      />
    </View>
  );
}

/**
 * Draws the value it is given and leaves the change to its parent. The whole row reacts to a
 * press, text included. The role and the checked state are therefore on the row, where a screen
 * reader finds them together.
 */
function DontShowMeAgain({ value, onPress }: { value: boolean; onPress(): void }) {
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  return (
    <Touchable
      accessibilityRole="checkbox"
      accessibilityState={{ checked: value }}
      style={styles.row}
      onPress={onPress}
    >
      <CheckBoxBaseComponent isChecked={value} />
      <Paragraph text={t('common:dont_show_me_again')} style={styles.text} />
    </Touchable>
  );
}

/**
 * The minimum height of 44 keeps the row easy to hit, even with a single line of text. The text
 * may shrink, so a long translation wraps instead of running out of the row.
 */
const sheet = createThemedStyles(({ size }) => ({
  skip: { alignItems: 'center', marginTop: size.m, marginBottom: size.l },
  row: { flexDirection: 'row', alignItems: 'center', gap: size.m, minHeight: 44, paddingHorizontal: size.m },
  text: { flexShrink: 1 },
}));
