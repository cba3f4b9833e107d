import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { useDeviceStateStore } from '#/communication/connections/deviceStateStore';
import { useCommandState } from '#/control/deviceStateContext';
import { useDeviceStateSelector } from '#/control/useDeviceState';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { hasScreen } from '#/core/navigation/screenNames';
import type { Effect } from '#/devices/effects/effect';
import { DevicePowerStatus } from '#/devices/products/deviceTypes';
import { StatusTraitId } from '#/devices/products/traitIds';
import { getScenarioName } from '#/effects/getScenarioName';
import { AirPuvraSceneIcon, PlayScenario, StopScenario } from '#/icons';
import { Label } from '#/ui/Label';
import { ListItem } from '#/ui/ListItem';
import { Touchable } from '#/ui/Touchable';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { ScenarioTimeDisplay } from './ScenarioTimeDisplay';
import type { ScenarioPlayer } from './useScenarioPlayer';

interface ScenarioRowProps {
  scenario: Effect;
  player: ScenarioPlayer;
  divider?: boolean;
}

interface ScenarioTileProps extends Omit<ScenarioRowProps, 'player'> {
  /** Whether the scenario is running on this purifier or group. */
  isActive?: boolean;
  onPress(scenario: Effect): void;
  onComplete?(): void;
}

/** How long to wait after the end of a scenario before requesting the purifier's new state, in milliseconds. */
export const STATE_REQUEST_DELAY_MS = 3000;

/** Shows a scenario with its duration or the time left. Pressing the row outside the button opens the editor. */
export function ScenarioTile(props: ScenarioTileProps) {
  const { scenario, isActive = false, onPress, onComplete, divider = true } = props;
  const { t } = useTranslation();
  const [styles, colors] = useTheme(sheet);
  const name = getScenarioName(scenario.label, t);
  const edit = () => navigate(ModalRoute.EDIT_AIR_PUVRA_SCENE, { scenarioId: scenario.id });
  return (
    <ListItem
      label={name}
      labelNumberOfLines={2}
      icon={<AirPuvraSceneIcon icon={scenario.icon} iconColor={colors.text} />}
      divider={divider}
      onPress={hasScreen(ModalRoute.EDIT_AIR_PUVRA_SCENE) ? edit : undefined}
      control={
        <View style={[styles.pill, isActive && styles.running]}>
          {isActive ? (
            <ScenarioTimeDisplay scenario={scenario} onComplete={onComplete} style={styles.time} />
          ) : (
            <Label text={`${scenario.duration ?? 0} min.`} style={[styles.time, styles.length]} />
          )}
          <Touchable
            accessibilityLabel={t(isActive ? 'spoken:stop_it' : 'spoken:play_it', { name })}
            onPress={() => onPress(scenario)}
            reach={6}
          >
            {isActive ? (
              <StopScenario iconColor={colors.button.text} backgroundColor={colors.primary} />
            ) : (
              <PlayScenario iconColor={colors.text} backgroundColor={colors.brightness} />
            )}
          </Touchable>
        </View>
      }
      style={styles.row}
    />
  );
}

/** A row that plays a scenario on one purifier. The scenario counts as running only while the purifier is on. */
export function AirPuvraScenarioControl({
  localDeviceId,
  player,
  ...row
}: ScenarioRowProps & { localDeviceId: string }) {
  const { scenario } = row;
  const { fetchState } = useCommandState();
  const status = useDeviceStateSelector(localDeviceId, StatusTraitId);
  const isActive = status === DevicePowerStatus.ON && player.activeScene === String(scenario.id);
  const handleComplete = () => {
    useDeviceStateStore.getState().updateDeviceState({ localDeviceId, state: { active_scene: '' } });
    setTimeout(() => fetchState(localDeviceId), STATE_REQUEST_DELAY_MS);
  };
  return (
    <ScenarioTile
      {...row}
      isActive={isActive}
      onPress={() => player.handleScenarioSelect(scenario, isActive)}
      onComplete={handleComplete}
    />
  );
}

export function AirPuvraScenarioGroupControl({ player, ...row }: ScenarioRowProps) {
  const { scenario } = row;
  const isActive = player.activeScene === String(scenario.id);
  return (
    <ScenarioTile
      {...row}
      isActive={isActive}
      onPress={() => player.handleScenarioSelect(scenario, isActive)}
    />
  );
}

const sheet = createThemedStyles(({ sliderBackground, quiet, size }) => ({
  // The card behind the row can be translucent, and a second layer of its colour would look different.
  row: { backgroundColor: 'transparent', minHeight: 64 },
  pill: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: size.m,
    marginVertical: -size.s,
    marginRight: -size.m,
    padding: size.s,
    paddingLeft: size.l,
    borderRadius: 20,
    pointerEvents: 'box-none',
  },
  running: { backgroundColor: sliderBackground.active },
  time: { pointerEvents: 'none' },
  length: { color: quiet },
}));
