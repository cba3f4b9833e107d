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
import { ControlName } from '#/ui/controlName';
import { useFocusRing } from '#/ui/focusRing';
import { PRESSED_OPACITY } from '#/ui/motion';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';

const SIZE = 50;
/** As large as the face of a power sign, which leaves room for the ring around it. */
const INSIDE_RING = 40;

/** What shines shows a power sign, some of it in the light's colour; what runs shows how to halt it. */
export type StatusLook = 'power' | 'tintedPower' | 'run';

interface StatusButtonProps {
  connectionStatus?: ConnectionStatus;
  isOn: boolean;
  look: StatusLook;
  /** The light's colour. */
  tint?: string;
  onPress(): void;
}

/** What the picture tells of a connection, for those who don't see it. */
function describeConnection(status?: ConnectionStatus): string | undefined {
  if (status === ConnectionStatus.connected) return undefined;
  if (status === ConnectionStatus.connected_with_warning) return 'spoken:partly_away';
  return isAway(status) ? 'spoken:away' : 'spoken:connecting';
}

/** One round picture that tells how a device is connected and whether it is on, and switches it. */
export function StatusButton({ onPress, ...state }: StatusButtonProps) {
  const { connectionStatus, isOn } = state;
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  const focusRing = useFocusRing();
  const name = useContext(ControlName);
  const canSwitch = isReachable(connectionStatus);
  const connection = describeConnection(connectionStatus);
  return (
    // It takes presses even when it has no use for them: they must not reach the tile below.
    <Pressable
      accessibilityRole="switch"
      accessibilityLabel={name}
      accessibilityHint={connection && t(connection)}
      // Nobody knows what a device does that is not reached.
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

/** Keeps the place of a button where there is nothing to switch. */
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
