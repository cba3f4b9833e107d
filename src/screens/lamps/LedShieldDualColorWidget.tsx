import { type ReactNode, useState } from 'react';
import { View } from 'react-native';
import { useDeviceGroupStateSelector } from '#/control/groups/useDeviceGroupStateSelector';
import { LampPresetMode } from '#/control/lamps/presetsSlice';
import { useGroupColorByColorMode } from '#/control/lamps/useGroupColorByColorMode';
import { useShieldColor } from '#/control/lamps/useLampColor';
import { rgbToHex } from '#/core/colors/colorTexts';
import type { DeviceGroup } from '#/devices/deviceGroupsSlice';
import type { DeviceRecord } from '#/devices/devicesSlice';
import { LampColorMode } from '#/devices/lampColorMode';
import { DevicePowerStatus } from '#/devices/products/deviceTypes';
import { getIdentTypeByProductId, IdentVariants } from '#/devices/products/productFamily';
import { StatusTraitId } from '#/devices/products/traitIds';
import type { Room } from '#/devices/roomsSlice';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { TabViewSecondary } from '../detail/TabViewSecondary';
import { LiftmyGlowLogo } from '../tiles/LiftmyGlowLogo';
import type { WidgetProps } from '../widgets/widgetProps';
import { getEffectEditorOpener } from './addEffect';
import { createDebounce } from './effectStart';
import { type Lamp, useLamp, useLampGroup } from './Lamp';
import { LampFrame } from './LampFrame';
import { useColorTab, useEffectsTab } from './lampTabs';

const debounce = createDebounce();

export function LedShieldDualColorWidget({ entity }: WidgetProps<DeviceRecord>) {
  const { localDeviceId } = entity;
  const color = rgbToHex(useShieldColor(localDeviceId));
  return (
    <LedShieldDualColor
      lamp={useLamp(entity, debounce)}
      logo={<LiftmyGlowLogo size="m" localDeviceId={localDeviceId} color={color} />}
    />
  );
}

export function LedShieldDualColorGroupWidget({ entity }: WidgetProps<DeviceGroup | Room>) {
  const color = rgbToHex(useGroupColorByColorMode(entity.id));
  const [, powers] = useDeviceGroupStateSelector(entity.id, StatusTraitId);
  const isLit = (id: string) =>
    powers.some(({ localDeviceId, value }) => localDeviceId === id && value === DevicePowerStatus.ON);
  // Undefined if all shields are off or out of reach. The logo is dark then.
  const litShield = entity.devices.find(
    ({ localDeviceId, productId }) =>
      getIdentTypeByProductId(productId) === IdentVariants.ledshield && isLit(localDeviceId),
  );
  return (
    <LedShieldDualColor
      lamp={useLampGroup(entity, debounce)}
      logo={<LiftmyGlowLogo size="m" localDeviceId={litShield?.localDeviceId ?? ''} color={color} />}
    />
  );
}

/** The controls for LED shields, which can't show white. The logo has the colour of the shield's light. */
function LedShieldDualColor({ lamp, logo }: { lamp: Lamp; logo: ReactNode }) {
  const [styles] = useTheme(ledSchieldThemedStyles);
  const initialTabIndex = lamp.mode === LampColorMode.SCENE ? 1 : 0;
  const [selectedTab, setSelectedTab] = useState(initialTabIndex);
  return (
    <LampFrame lamp={lamp}>
      <View style={styles.presetAndLogoContainer}>
        {selectedTab === 0 && lamp.presets(LampPresetMode.COLOR, styles.presetContainer)}
        {logo}
      </View>
      <TabViewSecondary
        tabs={[useColorTab(lamp, false), useEffectsTab(lamp, 'rgb')]}
        initialTabIndex={initialTabIndex}
        onActive={(index) => {
          lamp.onTabOpen();
          setSelectedTab(index);
        }}
        navigateToAddEffect={getEffectEditorOpener('rgb')}
      />
    </LampFrame>
  );
}

const ledSchieldThemedStyles = createThemedStyles(() => ({
  presetAndLogoContainer: {
    height: 280,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
  },
  presetContainer: { position: 'absolute', left: 20, bottom: 10, height: 280, flexDirection: 'column' },
}));
