import type { DeviceGroup } from '#/devices/deviceGroupsSlice';
import type { DeviceRecord } from '#/devices/devicesSlice';
import { LampColorMode } from '#/devices/lampColorMode';
import type { Room } from '#/devices/roomsSlice';
import { TabView } from '../detail/TabView';
import type { WidgetProps } from '../widgets/widgetProps';
import { getEffectAdder } from './addEffect';
import { createSoon } from './effectStart';
import { type Lamp, useLamp, useLampGroup } from './Lamp';
import { LampFrame } from './LampFrame';
import { useEffectsTab, useWhitesTab } from './lampTabs';

const soon = createSoon();

export const LampColorTempWidget = ({ entity }: WidgetProps<DeviceRecord>) => (
  <LampColorTemp lamp={useLamp(entity, soon)} />
);

export const LampColorTempGroupWidget = ({ entity }: WidgetProps<DeviceGroup | Room>) => (
  <LampColorTemp lamp={useLampGroup(entity, soon)} />
);

/** For lamps that shine white. */
const LampColorTemp = ({ lamp }: { lamp: Lamp }) => (
  <LampFrame lamp={lamp}>
    <TabView
      tabs={[useWhitesTab(lamp), useEffectsTab(lamp, 'cwww')]}
      initialTabIndex={lamp.mode === LampColorMode.SCENE ? 1 : 0}
      onActive={lamp.openTab}
      navigateToAddEffect={getEffectAdder('cwww')}
    />
  </LampFrame>
);
