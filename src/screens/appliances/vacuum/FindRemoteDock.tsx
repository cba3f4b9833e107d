/*
 * Combines the status display of a vacuum with its dock, find and remote commands. The vacuum
 * context says which device is meant and whether the remote control is open, and that flag swaps
 * the picture for the joystick. The mode is read from and written to the device state, so the dock
 * button and the picture follow the same value. A fault, if there is one, appears in a box above
 * them.
 */
import { useTranslation } from 'react-i18next';
import { Image, View } from 'react-native';
import {
  DOCKING,
  EDGE_CORNERS,
  type PictureSource,
  SMART,
  SPOT,
  STANDBY,
  SURFACE_ECO,
  VACUUM_FRAME,
} from '#/animations';
import { useReducedMotionPicture } from '#/animations/useReducedMotionPicture';
import { useConnectionState } from '#/communication/connections/connectionReaders';
import { getShownFault } from '#/control/appliances/vacuumFaults';
import { MODE_TRAIT_ID } from '#/control/appliances/vacuumModes';
import { useDeviceState } from '#/control/useDeviceState';
import { VacuumCleanerWorkingModes as Modes, VacuumCleanerWorkingStatus } from '#/devices/vacuum';
import { Box } from '#/ui/Box';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { CommandButton, CommandRow } from './CommandButton';
import { ErrorWarningBox } from './ErrorWarningBox';
import { JoyStickPanel } from './JoyStickPanel';
import { useFind } from './useFind';
import { useVacuum } from './vacuumContext';

/**
 * Modes that aren't listed here are shown with the `STANDBY` picture.
 */
const pictures: Partial<Record<number, PictureSource>> = {
  [Modes.CHARGE_GO]: DOCKING,
  [Modes.WALL_FOLLOW]: EDGE_CORNERS,
  [Modes.SPIRAL]: SPOT,
  [Modes.RANDOM]: SURFACE_ECO,
  [Modes.SMART]: SMART,
};

/** Shows the commands that work in every mode. Above them is the joystick, or a picture of what the vacuum is doing. */
export function FindRemoteDock() {
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  // The flag for the remote control lives in the context, not here. A context may leave out both
  // it and its setter, in which case the joystick stays closed and the remote button does nothing.
  const { localDeviceId, productId, remote = false, setRemote } = useVacuum();
  // The mode is undefined while none is known. Then the dock button isn't active, and the picture
  // is that of standby.
  const [mode, setMode] = useDeviceState<number | undefined>(localDeviceId, MODE_TRAIT_ID, undefined);
  const find = useFind(localDeviceId);
  const errors = useConnectionState(localDeviceId, 'errors');
  // Disables the dock command, as a charging vacuum has no need to be sent to its dock.
  const isCharging =
    useConnectionState(localDeviceId, 'workingstatus') === VacuumCleanerWorkingStatus.CHARGING;
  // `getShownFault` decides whether there is something to show, but the box gets the first
  // reported entry itself as a string, because it does its own mapping to a translation key.
  const fault = getShownFault(errors) && String((errors as unknown[])[0]);
  return (
    <View style={styles.column}>
      <ErrorWarningBox error={fault} />
      {remote ? (
        <Box style={styles.pad}>
          <JoyStickPanel productId={productId} />
        </Box>
      ) : (
        <ModePicture mode={mode} />
      )}
      <CommandRow>
        <CommandButton
          text={t('vacuum:commands:dock')}
          isActive={mode === Modes.CHARGE_GO}
          disabled={isCharging}
          onPress={() => void setMode(Modes.CHARGE_GO)}
        />
        <CommandButton
          text={t('vacuum:commands:find:default')}
          isActive={find.isActive}
          onPress={find.toggle}
        />
        <CommandButton
          text={t('vacuum:commands:remote')}
          isActive={remote}
          onPress={() => setRemote?.(!remote)}
        />
      </CommandRow>
    </View>
  );
}

/**
 * Lays the picture of the mode over a tinted frame. As a component of its own, it runs the picture
 * hook only while the joystick is closed.
 */
function ModePicture({ mode }: { mode?: number }) {
  const [styles, { accent }] = useTheme(sheet);
  // An index can't be undefined, hence the 0 for an unknown mode. `STANDBY` steps in when the
  // lookup finds nothing.
  const picture = useReducedMotionPicture(pictures[mode ?? 0] ?? STANDBY);
  return (
    <View style={styles.picture}>
      <Image source={VACUUM_FRAME} tintColor={accent} resizeMode="contain" style={styles.frame} />
      <Image source={picture} resizeMode="contain" style={styles.mode} />
    </View>
  );
}

/**
 * The negative margins crop the images: the mode's picture is 356 high but takes up 356 - 90 - 50
 * = 216, and `overflow` hides the rest. The frame is positioned absolutely, so it adds no height.
 * Changing one image's height or margins shifts it against the other.
 */
const sheet = createThemedStyles(({ size }) => ({
  column: { gap: size.l },
  pad: { alignItems: 'center', justifyContent: 'center', paddingVertical: size.xl },
  picture: { overflow: 'hidden' },
  frame: { position: 'absolute', top: 0, width: '100%', height: 356, marginTop: -100, marginBottom: -40 },
  mode: { width: '100%', height: 356, marginTop: -90, marginBottom: -50 },
}));
