import { useContext } from 'react';
import { useTranslation } from 'react-i18next';
import { Pressable, View } from 'react-native';
import { ConnectionStatus, isAway, isReachable } from '#/communication/connections/connection';
import {
  BulbError,
  PauseButton,
  PlayButton,
  TurnOff,
  TurnOffWarning,
  TurnOn,
  TurnOnSecondary,
  TurnOnWarning,
} from '#/icons';
import { Connecting } from '#/ui/Connecting';
import { ControlNameContext } from '#/ui/controlName';
import { useFocusRing } from '#/ui/focusRing';
import { PRESSED_OPACITY } from '#/ui/motion';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';

const SIZE = 50;
/** The pause symbol's size while connecting. Unlike the power symbol, it wouldn't fit into the ring at full size. */
const INSIDE_RING = 40;

/** Lights have a power symbol, some in the light's colour. Appliances have a play or pause symbol. */
export type StatusLook = 'power' | 'tintedPower' | 'run';

interface StatusButtonProps {
  connectionStatus?: ConnectionStatus;
  isOn: boolean;
  look: StatusLook;
  tint?: string;
  onPress(): void;
}

/** Returns the key of the text that describes the connection to screen readers. */
function describeConnection(status?: ConnectionStatus): string | undefined {
  if (status === ConnectionStatus.connected) return undefined;
  if (status === ConnectionStatus.connected_with_warning) return 'spoken:partly_away';
  return isAway(status) ? 'spoken:away' : 'spoken:connecting';
}

/** A round button that switches a device. It also shows the connection, and whether the device is on. */
export function StatusButton({ onPress, ...state }: StatusButtonProps) {
  const { connectionStatus, isOn } = state;
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  const focusRing = useFocusRing();
  const name = useContext(ControlNameContext);
  const canSwitch = isReachable(connectionStatus);
  const connection = describeConnection(connectionStatus);
  return (
    // The button receives presses even while it is disabled. Otherwise, they would reach the tile below it.
    <Pressable
      accessibilityRole="switch"
      accessibilityLabel={name}
      accessibilityHint={connection && t(connection)}
      // The state of a device that is out of reach is unknown.
      aria-checked={isOn && canSwitch}
      aria-disabled={!canSwitch}
      onPress={canSwitch ? onPress : undefined}
      style={({ pressed }) => [styles.area, focusRing, pressed && canSwitch && styles.pressed]}
    >
      <StatusPicture {...state} />
    </Pressable>
  );
}

function StatusPicture({ connectionStatus, isOn, look, tint }: Omit<StatusButtonProps, 'onPress'>) {
  const [, { primary, disabled, button, text }] = useTheme(sheet);
  const plain = { backgroundColor: button.background, iconColor: button.text };
  const strong = { backgroundColor: primary, iconColor: button.text };
  switch (connectionStatus) {
    case ConnectionStatus.offline:
    case ConnectionStatus.unreachable:
      return <BulbError iconColor={disabled} />;
    case ConnectionStatus.connected:
    case ConnectionStatus.connected_with_warning: {
      if (look === 'run') return isOn ? <PauseButton {...strong} /> : <PlayButton {...strong} />;
      if (connectionStatus === ConnectionStatus.connected_with_warning) {
        return isOn ? <TurnOnWarning {...plain} primaryColor={primary} /> : <TurnOffWarning {...plain} />;
      }
      if (!isOn) return <TurnOff {...plain} />;
      return look === 'tintedPower' ? <TurnOnSecondary selectedColor={tint} /> : <TurnOn {...strong} />;
    }
    default:
      return (
        <Connecting color={text}>
          {look === 'run' ? <PauseButton {...strong} size={INSIDE_RING} /> : <TurnOff {...plain} />}
        </Connecting>
      );
  }
}

/** Fills the space of the button if there is nothing to switch. */
export function StatusControlEmptyView() {
  const [styles] = useTheme(sheet);
  return <View style={styles.area} />;
}

const sheet = createThemedStyles(() => ({
  area: {
    width: SIZE,
    height: SIZE,
    borderRadius: SIZE / 2,
    alignItems: 'center',
    justifyContent: 'center',
  },
  pressed: { opacity: PRESSED_OPACITY },
}));
