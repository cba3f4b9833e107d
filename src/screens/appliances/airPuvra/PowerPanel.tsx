import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { useSelector } from 'react-redux';
import {
  useAirPuvraGroupAirQualityAverage,
  useDeviceConnectionStatus,
  useGroupConnection,
} from '#/communication/connections/connectionReaders';
import {
  AIR_PUVRA_FAN_POWER_TRAIT_ID,
  AIR_PUVRA_MODE_TRAIT_ID,
  AIR_PUVRA_RUN_MODE_TRAIT_ID,
  AirPuvraMode,
} from '#/control/appliances/purifierTraits';
import { getActiveChoice } from '#/control/appliances/runningModeChoices';
import { useAirPuvraConnectionState } from '#/control/appliances/useAirPuvraConnectionState';
import { useCommandState } from '#/control/deviceStateContext';
import { useCommandGroupState } from '#/control/groups/useCommandGroupState';
import { useDeviceGroupStateSelector } from '#/control/groups/useDeviceGroupStateSelector';
import { StatusControl, WifiIconPosition } from '#/control/status/StatusControl';
import { StatusGroupControl } from '#/control/status/StatusGroupControl';
import { useDeviceStateSelector } from '#/control/useDeviceState';
import { memberIds } from '#/devices/deviceRef';
import type { Effect } from '#/devices/effects/effect';
import { getEffectById } from '#/devices/effects/effectsSlice';
import { DevicePowerStatus } from '#/devices/products/deviceTypes';
import { StatusTraitId } from '#/devices/products/traitIds';
import { getScenarioName } from '#/effects/getScenarioName';
import { StopScenario } from '#/icons';
import { Label } from '#/ui/Label';
import { Touchable } from '#/ui/Touchable';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { Fonts } from '#/ui/theme/typography';
import { RoutineDebugView } from '../../debug/RoutineDebugView';
import { useAirPuvra, useAirPuvraGroup } from '../airPuvraContext';
import { STATE_REQUEST_DELAY_MS } from './ScenarioTile';
import { ScenarioTimeDisplay } from './ScenarioTimeDisplay';
import { type ScenarioPlayer, useGroupScenarioPlayer, useScenarioPlayer } from './useScenarioPlayer';

/** The values that a purifier reports, or that all purifiers of a group have in common. */
interface PurifierState {
  mode: unknown;
  status: unknown;
  runMode?: number | null;
  fanPower?: number;
}

interface PanelProps {
  name: string;
  state: PurifierState;
  player: ScenarioPlayer;
  /** The power button, which is shown while no scenario is running. */
  power: ReactNode;
  level?: number;
  concentration?: number;
  requestState(): void;
  children?: ReactNode;
}

/** Returns the active scenario, or undefined if the purifiers don't report that a scenario is running. */
function useRunningScenario({ mode, status }: PurifierState, activeScene: string): Effect | undefined {
  const scenario = useSelector(getEffectById(Number(activeScene)));
  const isRunning = mode === AirPuvraMode.SCENARIO && status === DevicePowerStatus.ON;
  return isRunning ? scenario : undefined;
}

function Panel(props: PanelProps) {
  const { name, state, player, power, level, concentration, requestState, children } = props;
  const { t } = useTranslation();
  const [styles, { primary, button }] = useTheme(sheet);
  const scenario = useRunningScenario(state, player.activeScene);
  const choice = getActiveChoice(state);
  const title = scenario
    ? `${t('scene:overline')}: ${getScenarioName(scenario.label, t)}`
    : choice
      ? t(`air_puvra:running_modes:${choice.runningMode}`)
      : name;
  return (
    <View style={styles.panel}>
      {scenario ? (
        <Touchable
          accessibilityLabel={t('spoken:stop_it', { name: title })}
          onPress={() => void player.stop(scenario.id)}
          style={styles.stop}
        >
          <StopScenario size={46} iconColor={button.text} backgroundColor={primary} />
        </Touchable>
      ) : (
        power
      )}
      <View style={styles.texts}>
        <Label text={title} numberOfLines={1} />
        {scenario ? (
          <ScenarioTimeDisplay
            key={scenario.id}
            scenario={scenario}
            suffix={` ${t('air_puvra:remaining')}`}
            style={styles.line}
            onComplete={() => setTimeout(requestState, STATE_REQUEST_DELAY_MS)}
          />
        ) : (
          level !== undefined && (
            <Label
              text={t(`air_puvra:air_quality_level_v1:${level}`)}
              numberOfLines={1}
              style={styles.line}
            />
          )
        )}
        {children}
      </View>
      <View style={styles.reading}>
        <Label text={concentration === undefined ? '–' : String(concentration)} style={styles.number} />
        <Label subLabel text="µg/m³" />
      </View>
    </View>
  );
}

export function AirPuvraPowerPanel() {
  const { localDeviceId, productId, deviceName } = useAirPuvra();
  const connectionStatus = useDeviceConnectionStatus(localDeviceId);
  const { airQuality, airQualityNumber } = useAirPuvraConnectionState(localDeviceId);
  const { fetchState } = useCommandState();
  const state = {
    mode: useDeviceStateSelector(localDeviceId, AIR_PUVRA_MODE_TRAIT_ID),
    status: useDeviceStateSelector(localDeviceId, StatusTraitId),
    runMode: useDeviceStateSelector<number>(localDeviceId, AIR_PUVRA_RUN_MODE_TRAIT_ID),
    fanPower: useDeviceStateSelector<number>(localDeviceId, AIR_PUVRA_FAN_POWER_TRAIT_ID),
  };
  return (
    <Panel
      name={deviceName}
      state={state}
      player={useScenarioPlayer(localDeviceId)}
      power={
        <StatusControl
          {...{ localDeviceId, productId, connectionStatus }}
          wifiIconPosition={WifiIconPosition.NONE}
        />
      }
      level={airQuality}
      concentration={airQualityNumber}
      requestState={() => fetchState(localDeviceId)}
    >
      <RoutineDebugView localDeviceId={localDeviceId} />
    </Panel>
  );
}

export function AirPuvraGroupPowerPanel() {
  const { entity, getAirQuality } = useAirPuvraGroup();
  const { id = '', name = '', devices = [] } = entity;
  const ids = memberIds([{ devices }]);
  const { connectionStatus } = useGroupConnection(ids);
  const mean = useAirPuvraGroupAirQualityAverage(ids);
  const { fetchGroupState } = useCommandGroupState(id, false);
  const state = {
    mode: useDeviceGroupStateSelector(id, AIR_PUVRA_MODE_TRAIT_ID)[0],
    status: useDeviceGroupStateSelector(id, StatusTraitId)[0],
    runMode: useDeviceGroupStateSelector<number | null>(id, AIR_PUVRA_RUN_MODE_TRAIT_ID, null)[0],
    fanPower: useDeviceGroupStateSelector<number>(id, AIR_PUVRA_FAN_POWER_TRAIT_ID)[0],
  };
  return (
    <Panel
      name={name}
      state={state}
      player={useGroupScenarioPlayer(id)}
      power={<StatusGroupControl entityId={id} connectionStatus={connectionStatus} />}
      level={getAirQuality?.(mean)}
      concentration={mean}
      requestState={fetchGroupState}
    />
  );
}

const sheet = createThemedStyles(({ text, size }) => ({
  panel: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: size.l,
    minHeight: 78,
    paddingHorizontal: size.l,
    paddingVertical: size.s,
  },
  stop: { borderRadius: 23 },
  texts: { flex: 1 },
  line: { ...Fonts.titleSmall, color: text },
  reading: { minWidth: 56, alignItems: 'center' },
  number: { ...Fonts.titleMedium, color: text },
}));
