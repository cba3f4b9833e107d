import type { DeviceGroup } from '#/devices/deviceGroupsSlice';
import type { DeviceRecord } from '#/devices/devicesSlice';
import { LampColorMode } from '#/devices/lampColorMode';
import type { Room } from '#/devices/roomsSlice';
import { TabView } from '../detail/TabView';
import type { WidgetProps } from '../widgets/widgetProps';
import { getEffectEditorOpener } from './addEffect';
import { createDebounce } from './effectStart';
import { type Lamp, useLamp, useLampGroup } from './Lamp';
import { LampFrame } from './LampFrame';
import { useColorTab, useEffectsTab, useWhitesTab } from './lampTabs';

const debounce = createDebounce();

export const LampDualColorWidget = ({ entity }: WidgetProps<DeviceRecord>) => (
  <LampDualColor lamp={useLamp(entity, debounce)} />
);

export const LampDualColorGroupWidget = ({ entity }: WidgetProps<DeviceGroup | Room>) => (
  <LampDualColor lamp={useLampGroup(entity, debounce)} />
);

const tabOfMode: Partial<Record<LampColorMode, number>> = {
  [LampColorMode.CCT]: 1,
  [LampColorMode.SCENE]: 2,
};

/** The controls for lamps with colours and whites. The tab that matches the lamp's current mode is open at first. */
const LampDualColor = ({ lamp }: { lamp: Lamp }) => (
  <LampFrame lamp={lamp}>
    <TabView
      tabs={[useColorTab(lamp), useWhitesTab(lamp), useEffectsTab(lamp, 'rgb_cwww')]}
      initialTabIndex={tabOfMode[lamp.mode] ?? 0}
      onActive={lamp.onTabOpen}
      navigateToAddEffect={getEffectEditorOpener('rgb_cwww')}
    />
  </LampFrame>
);
