/*
 * Offers three levels of sensitivity, of which the store holds one. The rows come from a single
 * table, and the active one is found by comparing its level with the stored value. A press changes
 * the store and also informs the music sync publisher.
 */
import { memo } from 'react';
import { useTranslation } from 'react-i18next';
import { useSelector } from 'react-redux';
import { dispatch } from '#/core/store/storeAccess';
import {
  getMusicSyncAudioStreamSensitivity,
  type MusicSyncSensitivity,
  musicSyncActions,
} from '#/devices/effects/musicSyncSlice';
import { musicSyncPublisher } from '#/effects/musicSync/MusicSyncPublisher';
import { MusicSyncSensitivityIcon, Sensitivity } from '#/icons';
import { Dropdown } from '#/ui/Dropdown';
import { defaultStyleSheetFactory, useTheme } from '#/ui/theme/createThemedStyles';
import { ChoiceRow, LeftElement } from './ChoiceRow';

/**
 * Pairs each stored level with the value for its icon. The order is that of the rows, and "high"
 * has to stay last, because the row with that level is the one drawn without a divider. The level
 * also ends the translation key of its label, so a new one needs a text as well.
 */
const levels: readonly [MusicSyncSensitivity, Sensitivity][] = [
  ['low', Sensitivity.LOW],
  ['medium', Sensitivity.MEDIUM],
  ['high', Sensitivity.HIGH],
];

/**
 * The store moves the active mark, and the publisher is told directly. Without the second call,
 * the screen would change but the publisher would hear nothing from here.
 */
function choose(level: MusicSyncSensitivity): void {
  dispatch(musicSyncActions.updateAudioStreamSensitity(level));
  musicSyncPublisher.updateAudioStreamSensitivity(level);
}

/** Sets how loud a sound must be for the lamps to react. */
export const MusicSyncSensitivitySelection = memo(function MusicSyncSensitivitySelection() {
  const { t } = useTranslation();
  const [, { text }] = useTheme(defaultStyleSheetFactory);
  const current = useSelector(getMusicSyncAudioStreamSensitivity);
  return (
    <Dropdown collapsedHeight="l" header={t('setting:music_sync_audio_low_signal_sensitivity')}>
      {levels.map(([level, sensitivity]) => (
        <ChoiceRow
          key={level}
          divider={level !== 'high'}
          label={t(`setting:music_sync_audio_low_signal_sensitivity_${level}`)}
          leftElement={
            <LeftElement>
              <MusicSyncSensitivityIcon sensitivity={sensitivity} iconColor={text} />
            </LeftElement>
          }
          active={level === current}
          onPress={() => choose(level)}
        />
      ))}
    </Dropdown>
  );
});
