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
import { useEffectsTab, useWhitesTab } from './lampTabs';

const debounce = createDebounce();

export const LampColorTempWidget = ({ entity }: WidgetProps<DeviceRecord>) => (
  <LampColorTemp lamp={useLamp(entity, debounce)} />
);

export const LampColorTempGroupWidget = ({ entity }: WidgetProps<DeviceGroup | Room>) => (
  <LampColorTemp lamp={useLampGroup(entity, debounce)} />
);

/** The controls for white lamps. */
const LampColorTemp = ({ lamp }: { lamp: Lamp }) => (
  <LampFrame lamp={lamp}>
    <TabView
      tabs={[useWhitesTab(lamp), useEffectsTab(lamp, 'cwww')]}
      initialTabIndex={lamp.mode === LampColorMode.SCENE ? 1 : 0}
      onActive={lamp.onTabOpen}
      navigateToAddEffect={getEffectEditorOpener('cwww')}
    />
  </LampFrame>
);
