/*
 * Builds the control screen of one air purifier from three tabs: overview, scenes and light. The
 * device record flows down from the widget, and each tab reads its live values by `localDeviceId`.
 * The full view is wrapped in `AirPuvraProvider`, because parts such as `AirPuvraFilterStatus`
 * take the device from that context instead of from props. The view of the light alone needs only
 * the record and is rendered without the provider.
 */
import { useEffect } from 'react';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { useDeviceConnectionStatus } from '#/communication/connections/connectionReaders';
import { AirPuvraModeSelection } from '#/control/appliances/AirPuvraModeSelection';
import { OutdoorAirQuality } from '#/control/appliances/OutdoorAirQuality';
import { AIR_PUVRA_AIR_QUALITY_SWITCH_TRAIT_ID } from '#/control/appliances/purifierTraits';
import { useAirPuvraConnectionState } from '#/control/appliances/useAirPuvraConnectionState';
import { StatusControl, WifiIconPosition } from '#/control/status/StatusControl';
import { useDeviceState } from '#/control/useDeviceState';
import { dispatch } from '#/core/store/storeAccess';
import { type DeviceRecord, deviceActions } from '#/devices/devicesSlice';
import { DeviceTypes } from '#/devices/products/deviceTypes';
import { Box } from '#/ui/Box';
import { showSheet } from '#/ui/sheets/sheets';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { type DetailTab, TabView } from '../../detail/TabView';
import { createDebounce } from '../../lamps/effectStart';
import { useLamp } from '../../lamps/Lamp';
import { useColorTab } from '../../lamps/lampTabs';
import type { WidgetProps } from '../../widgets/widgetProps';
import { AirPuvraProvider } from '../airPuvraContext';
import { AirPuvraFilterStatus } from './AirPuvraFilterStatus';
import { AirQualityDisplay } from './AirQualityDisplay';
import { LightTab } from './LightTab';
import { OverviewCard } from './OverviewCard';
import { AirPuvraPowerPanel } from './PowerPanel';
import { AirPuvraScenarioControl } from './ScenarioTile';
import { ScenesTab } from './ScenesTab';
import { useScenarioPlayer } from './useScenarioPlayer';
import './sheets';

/**
 * Created once for the module, so it survives renders and is the same object for the light tab and
 * the separate light.
 */
const debounce = createDebounce();
const GUIDE_REMINDER_ID = 'airPuvraOperationGuide';

/** Controls an air purifier, or only its light if the user has opened the light's own tile. */
export function AirPuvraAllControlWidget({ entity, deviceType }: WidgetProps<DeviceRecord>) {
  // Called before the branch, so the guide can appear in both views and the order of hooks doesn't
  // depend on `deviceType`.
  useOperationGuide(entity);
  return deviceType === DeviceTypes.LIGHT ? (
    <SeparateLight entity={entity} />
  ) : (
    <AirPuvraProvider entity={entity}>
      <Purifier entity={entity} />
    </AirPuvraProvider>
  );
}

/** Shows the instructions for first-time users when the screen opens, unless the user has already closed them. */
function useOperationGuide({ localDeviceId, reminders }: DeviceRecord): void {
  // Undefined for a device without reminders, which counts as not read, so the guide opens.
  const isRead = reminders?.[GUIDE_REMINDER_ID]?.checked;
  // The empty dependency list makes this run once per mount. Approving the guide changes `isRead`,
  // but that only matters the next time the screen opens.
  useEffect(() => {
    if (isRead) return;
    // The mark is stored per device, so a second purifier shows the guide again. Without an
    // approval nothing is stored, and the guide returns on the next mount.
    const handleOperationGuideApproval = () =>
      void dispatch(deviceActions.markReminderAsRead({ localDeviceId, reminderId: GUIDE_REMINDER_ID }));
    showSheet('air_puvra_operation_guide', { onApproval: handleOperationGuideApproval });
  }, []);
}

interface PurifierProps {
  entity: DeviceRecord;
}

function Purifier({ entity }: PurifierProps) {
  // All three hooks run on each render, as React requires, and the light tab is cut off only
  // afterwards. With `separateDeviceEnabled`, `slice(0, 2)` keeps overview and scenes, so the
  // light tab must stay last in this array.
  const tabs = [useOverviewTab(entity), useScenesTab(entity), useLightTab(entity)];
  return (
    <TabView tabs={entity.separateDeviceEnabled ? tabs.slice(0, 2) : tabs} addEffectButtonVisible={false} />
  );
}

function useOverviewTab({ localDeviceId }: DeviceRecord): DetailTab {
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  const { airQuality } = useAirPuvraConnectionState(localDeviceId);
  const content = (
    <View style={styles.column}>
      <OverviewCard level={airQuality} isSingle>
        <AirPuvraPowerPanel />
        <AirPuvraModeSelection localDeviceId={localDeviceId} height={56} />
      </OverviewCard>
      <OutdoorAirQuality />
      <AirPuvraFilterStatus />
    </View>
  );
  return { title: t('widget:overview'), content };
}

function useScenesTab({ localDeviceId }: DeviceRecord): DetailTab {
  const { t } = useTranslation();
  return { title: t('widget:scenes'), content: <Scenes localDeviceId={localDeviceId} /> };
}

function Scenes({ localDeviceId }: { localDeviceId: string }) {
  // One player is created here and handed to each row, so all scenes of this device work on the
  // same player rather than one each.
  const player = useScenarioPlayer(localDeviceId);
  return (
    <ScenesTab
      row={(scenario, isLast) => (
        <AirPuvraScenarioControl
          key={scenario.id}
          {...{ localDeviceId, scenario, player }}
          divider={!isLast}
        />
      )}
    />
  );
}

function useLightTab(entity: DeviceRecord): DetailTab {
  const { t } = useTranslation();
  return { title: t('widget:light'), content: <Light entity={entity} /> };
}

function Light({ entity }: PurifierProps) {
  const { localDeviceId, productId } = entity;
  const { t } = useTranslation();
  // Undefined until a value is known. The toggle then shows off and the air quality display is
  // left out, the same as for 0.
  const [airQualitySwitch, setAirQualitySwitch] = useDeviceState<number | undefined>(
    localDeviceId,
    AIR_PUVRA_AIR_QUALITY_SWITCH_TRAIT_ID,
    undefined,
  );
  const { airQuality, airQualityNumber } = useAirPuvraConnectionState(localDeviceId);
  const connectionStatus = useDeviceConnectionStatus(localDeviceId);
  // The switch trait and `les` are written together with opposite meanings: 1 goes with `off`, and
  // 0 with `on`. Only an exact 1 switches to 0, so an undefined value is treated like 0 and the
  // first press sets 1.
  const handleAirQualitySwitch = () =>
    void (airQualitySwitch === 1
      ? setAirQualitySwitch(0, { les: 'on' })
      : setAirQualitySwitch(1, { les: 'off' }));
  return (
    <LightTab
      label={t('air_puvra:show_air_quality')}
      isOn={Boolean(airQualitySwitch)}
      onChange={handleAirQualitySwitch}
      airQuality={
        airQualitySwitch ? (
          <AirQualityDisplay level={airQuality} concentration={airQualityNumber} size={256} />
        ) : undefined
      }
      power={
        <StatusControl
          {...{ localDeviceId, productId, connectionStatus }}
          deviceType={DeviceTypes.LIGHT}
          wifiIconPosition={WifiIconPosition.NONE}
        />
      }
      lamp={useLamp(entity, debounce)}
    />
  );
}

function SeparateLight({ entity }: PurifierProps) {
  const [styles] = useTheme(sheet);
  // Takes just the content of the colour tab and drops its title, because there is no tab bar
  // here.
  const { content } = useColorTab(useLamp(entity, debounce));
  return <Box style={styles.light}>{content}</Box>;
}

const sheet = createThemedStyles(({ size }) => ({
  column: { gap: size.l, marginBottom: size.l },
  light: { flexDirection: 'column', paddingBottom: 0 },
}));
