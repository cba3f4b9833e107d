/*
 * Renders a dropdown with two exclusive colour choices, and a third row for the colour mode that
 * appears only under the automatic choice. The choice is one number in the Redux store, the id of
 * the custom colour, so no separate flag can disagree with it. Presses dispatch to the store, and
 * the selectors bring the new values back into the rows. The colour mode takes a second path as
 * well, straight to the music sync publisher.
 */
import { memo, type ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { useSelector } from 'react-redux';
import { getConfig } from '#/core/appSlice';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { dispatch } from '#/core/store/storeAccess';
import {
  ColorModes,
  getMusicSyncColorMode,
  getMusicSyncCustomColor,
  musicSyncActions,
} from '#/devices/effects/musicSyncSlice';
import { musicSyncPublisher } from '#/effects/musicSync/MusicSyncPublisher';
import { ColorSource, MusicSyncColorSourceIcon } from '#/icons';
import { Dropdown } from '#/ui/Dropdown';
import { Label } from '#/ui/Label';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { ChoiceRow, LeftElement } from './ChoiceRow';

/** Lets the user choose between colours that follow the sound, and one colour whose brightness follows the volume. */
export const MusicSyncColorSourceSelection = memo(function MusicSyncColorSourceSelection() {
  const { t } = useTranslation();
  const [styles, { text, accent }] = useTheme(sheet);
  const { customColors = [] } = useSelector(getConfig);
  const customColorId = useSelector(getMusicSyncCustomColor);
  const colorMode = useSelector(getMusicSyncColorMode);
  // The id 0 means that no custom colour is chosen. An id of 3 makes this false, which marks the
  // custom row as active and removes the mode row.
  const isAutomatic = customColorId === 0;
  // Undefined if no entry has this id, or if the entry has no colour. The dot is then transparent,
  // but the custom row stays active as long as the id isn't 0.
  const customColor = customColors.find(({ id }) => id === customColorId)?.color;

  const handleCustomColorSelection = () =>
    navigate(ModalRoute.SELECT_COLOR, {
      selectedColor: customColorId,
      header: { overline: t('music_sync:overline') },
      // An id without an entry that has a colour is ignored, so the former choice stays in the
      // store.
      handleSelectColor(id) {
        if (customColors.some((color) => color.id === id && color.color))
          dispatch(musicSyncActions.setCustomColor(id));
      },
    });
  function handleModeSwitch() {
    // Every mode except PARTY turns into PARTY, so two presses from ROMANTIC lead back to
    // ROMANTIC.
    const mode = colorMode === ColorModes.PARTY ? ColorModes.ROMANTIC : ColorModes.PARTY;
    dispatch(musicSyncActions.setColorMode(mode));
    // The store updates the label, while the publisher is told separately. Both get the same
    // computed value, so they can't drift apart here.
    musicSyncPublisher.setColorMode(mode);
  }
  const icon = (colorSource: ColorSource): ReactNode => (
    <LeftElement>
      <MusicSyncColorSourceIcon colorSource={colorSource} iconColor={text} />
    </LeftElement>
  );

  return (
    <Dropdown collapsedHeight="l" header={t('music_sync:color_source:title')}>
      <ChoiceRow
        divider
        label={t('music_sync:color_source:auto')}
        leftElement={icon(ColorSource.AUTO)}
        active={isAutomatic}
        onPress={() => dispatch(musicSyncActions.setCustomColor(0))}
      />
      <ChoiceRow
        divider={isAutomatic}
        label={t('music_sync:color_source:custom')}
        leftElement={icon(ColorSource.CUSTOM)}
        rightElement={<View style={[styles.dot, { backgroundColor: customColor ?? 'transparent' }]} />}
        active={!isAutomatic}
        onPress={handleCustomColorSelection}
      />
      {isAutomatic && (
        <ChoiceRow
          label={t('music_sync:color_mode:title')}
          rightElement={
            <Label
              text={t(`music_sync:color_mode:${colorMode === ColorModes.ROMANTIC ? 'romantic' : 'party'}`)}
              style={{ color: accent }}
            />
          }
          onPress={handleModeSwitch}
        />
      )}
    </Dropdown>
  );
});

const sheet = createThemedStyles(() => ({ dot: { width: 10, height: 10, borderRadius: 5 } }));
