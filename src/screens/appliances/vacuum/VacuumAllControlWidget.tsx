import { useMemo, useState } from 'react';
import { View } from 'react-native';
import { useConnectionState } from '#/communication/connections/connectionReaders';
import { ModeSelectionComponent, SuctionPowerComponent } from '#/control/appliances/VacuumChoices';
import { MODE_TRAIT_ID, SUCTION_TRAIT_ID } from '#/control/appliances/vacuumModes';
import type { DeviceRecord } from '#/devices/devicesSlice';
import { SuctionPowerLevels, VacuumCleanerWorkingModes, WaterTankStatus } from '#/devices/vacuum';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import type { WidgetProps } from '../../widgets/widgetProps';
import { FindRemoteDock } from './FindRemoteDock';
import { useThrottledChoice } from './useThrottledChoice';
import { useVacuum, VacuumContext } from './vacuumContext';

export function VacuumAllControlWidget({ entity }: WidgetProps<DeviceRecord>) {
  const { localDeviceId, name: deviceName = '', productId = '' } = entity;
  const [styles] = useTheme(sheet);
  const [remote, setRemote] = useState(false);
  const vacuum = useMemo(
    () => ({ localDeviceId, deviceName, productId, remote, setRemote }),
    [localDeviceId, deviceName, productId, remote],
  );
  // With its water tank inserted, the vacuum mops and doesn't use suction.
  const hasWater = useConnectionState(localDeviceId, 'watertank') === WaterTankStatus.IN;
  return (
    <VacuumContext value={vacuum}>
      <View style={styles.column}>
        <FindRemoteDock />
        <ModeSelection />
        {!hasWater && <SuctionPower />}
      </View>
    </VacuumContext>
  );
}

type ChoiceProps<Props> = Omit<Props, 'handleSelectFn'>;

/** Lets the user select the cleaning mode. Selecting one hides the joystick, because the vacuum then steers itself. */
export function ModeSelection(props: ChoiceProps<Parameters<typeof ModeSelectionComponent>[0]>) {
  const { localDeviceId, setRemote } = useVacuum();
  const [activeMode, choose] = useThrottledChoice(
    localDeviceId,
    MODE_TRAIT_ID,
    VacuumCleanerWorkingModes.SMART,
  );
  return (
    <ModeSelectionComponent
      activeMode={activeMode}
      {...props}
      handleSelectFn={(mode) => {
        setRemote?.(false);
        choose(mode);
      }}
    />
  );
}

export function SuctionPower(props: ChoiceProps<Parameters<typeof SuctionPowerComponent>[0]>) {
  const { localDeviceId } = useVacuum();
  const [active, choose] = useThrottledChoice(localDeviceId, SUCTION_TRAIT_ID, SuctionPowerLevels.NORMAL);
  return <SuctionPowerComponent activeSuctionPower={active} {...props} handleSelectFn={choose} />;
}

const sheet = createThemedStyles(({ size }) => ({ column: { gap: size.l } }));
