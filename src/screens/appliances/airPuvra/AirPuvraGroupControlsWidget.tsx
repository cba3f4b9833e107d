/*
 * Controls all purifiers of a group or room together, in the same three tabs as the screen of a
 * single purifier. The widget treats either entity as a group and passes it to each tab. The tabs
 * turn it into member ids where they need averages or the connection, and use its own id for the
 * shared switch and the scenes.
 */
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import {
  useAirPuvraGroupAirQualityAverage,
  useGroupConnection,
} from '#/communication/connections/connectionReaders';
import { AirPuvraGroupModeSelection } from '#/control/appliances/AirPuvraGroupModeSelection';
import { getAirQuality } from '#/control/appliances/airQualityLevels';
import { OutdoorAirQuality } from '#/control/appliances/OutdoorAirQuality';
import { AIR_PUVRA_AIR_QUALITY_SWITCH_TRAIT_ID } from '#/control/appliances/purifierTraits';
import { useDeviceGroupState } from '#/control/groups/useDeviceGroupState';
import { StatusGroupControl } from '#/control/status/StatusGroupControl';
import type { DeviceGroup } from '#/devices/deviceGroupsSlice';
import { memberIds } from '#/devices/deviceRef';
import type { Room } from '#/devices/roomsSlice';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { TabView } from '../../detail/TabView';
import { createDebounce } from '../../lamps/effectStart';
import { useLampGroup } from '../../lamps/Lamp';
import type { WidgetProps } from '../../widgets/widgetProps';
import { AirPUvraGroupProvider } from '../airPuvraContext';
import { AirQualityDisplay } from './AirQualityDisplay';
import { LightTab } from './LightTab';
import { OverviewCard } from './OverviewCard';
import { AirPuvraGroupPowerPanel } from './PowerPanel';
import { AirPuvraScenarioGroupControl } from './ScenarioTile';
import { ScenesTab } from './ScenesTab';
import { useGroupScenarioPlayer } from './useScenarioPlayer';

/**
 * Created at module level so that it stays the same object across renders and mounts of the light
 * tab.
 */
const debounce = createDebounce();

interface PurifiersProps {
  entity: DeviceGroup;
}

export function AirPuvraGroupControlsWidget({ entity }: WidgetProps<DeviceGroup | Room>) {
  const { t } = useTranslation();
  // A room has the fields of a group, plus an icon.
  const group = entity as DeviceGroup;
  return (
    <AirPUvraGroupProvider entity={group}>
      <TabView
        tabs={[
          { title: t('widget:overview'), content: <Overview entity={group} /> },
          { title: t('widget:scenes'), content: <Scenes entity={group} /> },
          { title: t('widget:light'), content: <Light entity={group} /> },
        ]}
        addEffectButtonVisible={false}
      />
    </AirPUvraGroupProvider>
  );
}

function Overview({ entity }: PurifiersProps) {
  const [styles] = useTheme(sheet);
  // The average is a number, which `getAirQuality` turns into the level that the card shows. The
  // light tab derives its level in the same way, so both tabs agree.
  const mean = useAirPuvraGroupAirQualityAverage(memberIds([entity]));
  return (
    <View style={styles.column}>
      <OverviewCard level={getAirQuality(mean)}>
        <AirPuvraGroupPowerPanel />
        <AirPuvraGroupModeSelection group={entity} height={56} />
      </OverviewCard>
      <OutdoorAirQuality />
    </View>
  );
}

function Scenes({ entity: { id } }: PurifiersProps) {
  // Shared by all rows, so the group has one scene player instead of one for each scene.
  const player = useGroupScenarioPlayer(id);
  return (
    <ScenesTab
      row={(scenario, isLast) => (
        <AirPuvraScenarioGroupControl key={scenario.id} {...{ scenario, player }} divider={!isLast} />
      )}
    />
  );
}

function Light({ entity }: PurifiersProps) {
  const { t } = useTranslation();
  // Used for both the average and the connection status, so the two describe the same set of
  // devices.
  const ids = memberIds([entity]);
  const mean = useAirPuvraGroupAirQualityAverage(ids);
  const { connectionStatus } = useGroupConnection(ids);
  const [airQualitySwitch, setAirQualitySwitch] = useDeviceGroupState<number>(
    entity.id,
    AIR_PUVRA_AIR_QUALITY_SWITCH_TRAIT_ID,
  );
  // Writes the switch and `les` for the group as an opposite pair: from 1 to 0 with `on`, and from
  // any other value to 1 with `off`.
  const handleAirQualitySwitch = () =>
    airQualitySwitch === 1 ? setAirQualitySwitch(0, { les: 'on' }) : setAirQualitySwitch(1, { les: 'off' });
  // The toggle stands for manual control of the light, so it is the inverse of the trait: 0 shows
  // it as on, and 1 shows it as off together with the air quality display. The light tab of a
  // single purifier isn't inverted, because its label asks whether to show the air quality. Keep
  // label and `isOn` in step when changing either.
  return (
    <LightTab
      label={t('air_puvra:light_manuell_control')}
      isOn={!airQualitySwitch}
      onChange={handleAirQualitySwitch}
      airQuality={
        airQualitySwitch ? (
          <AirQualityDisplay level={getAirQuality(mean)} concentration={mean} size={235} />
        ) : undefined
      }
      power={<StatusGroupControl entityId={entity.id} connectionStatus={connectionStatus} />}
      lamp={useLampGroup(entity, debounce)}
    />
  );
}

const sheet = createThemedStyles(({ size }) => ({ column: { gap: size.l, marginBottom: size.l } }));
