/*
 * Lets the user pick the Music Sync mode of a device from a dropdown. The mode is derived from the
 * device's config, and a choice is written back into that config, so the component keeps no copy
 * of the mode.
 */
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { useExternalConfig } from '#/control/useExternalConfig';
import { getMusicSyncMode, type MusicSyncMode, MusicSyncModes } from '#/devices/externalConfig';
import { Divider } from '#/ui/Divider';
import { Dropdown, useDropdownToggle } from '#/ui/Dropdown';
import { Label } from '#/ui/Label';
import { ListItem } from '#/ui/ListItem';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';

const labels: Record<MusicSyncMode, string> = {
  [MusicSyncModes.E131]: 'music_sync:music_sync_e131',
  [MusicSyncModes.UDP]: 'music_sync:music_sync_udp',
  [MusicSyncModes.OFF]: 'music_sync:music_sync_off',
};
/**
 * Taken from the labels, whose type demands an entry for every mode. A new mode therefore can't be
 * left out of the list.
 */
const modes = Object.keys(labels) as MusicSyncMode[];

export function DeviceMusicSyncModeSelection({ localDeviceId }: { localDeviceId: string }) {
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  const [external, setExternal] = useExternalConfig(localDeviceId);
  // Both the header and the marked row follow the config rather than the press, so they change
  // only once the config does.
  const current = getMusicSyncMode(external);
  return (
    <View style={styles.selection}>
      <Label secondary text={t('music_sync:music_sync_method')} />
      <Dropdown animationDuration={0} header={t(labels[current])} expandedStateHeader={t('common:select')}>
        <View style={styles.line}>
          <Divider matchParentWidth />
        </View>
        <MusicSyncModeList
          current={current}
          // The device's port and channel are sent with the mode, so presses are ignored until it has reported them.
          onSelect={(mode) => external && void setExternal({ ...external, mode })}
        />
      </Dropdown>
    </View>
  );
}

interface MusicSyncModeListProps {
  current: MusicSyncMode;
  onSelect(mode: MusicSyncMode): void;
}

/**
 * A component of its own, because `useDropdownToggle` gets no argument and has to be called from
 * inside the dropdown that it closes.
 */
function MusicSyncModeList({ current, onSelect }: MusicSyncModeListProps) {
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  const close = useDropdownToggle();
  return modes.map((mode) => (
    <ListItem
      key={mode}
      label={t(labels[mode])}
      active={mode === current}
      style={styles.row}
      onPress={() => {
        onSelect(mode);
        // Closes the list after any press, even one that `onSelect` ignores or that picks the
        // current mode again.
        close();
      }}
    />
  ));
}

const sheet = createThemedStyles(({ size }) => ({
  selection: { gap: size.s },
  line: { height: 1 },
  row: { paddingHorizontal: 0 },
}));
