import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { ModeSelectionComponent, SuctionPowerComponent } from '#/control/appliances/VacuumChoices';
import { BEEPING_TRAIT_ID, MODE_TRAIT_ID, SUCTION_TRAIT_ID } from '#/control/appliances/vacuumModes';
import { useDeviceGroupState } from '#/control/groups/useDeviceGroupState';
import type { DeviceGroup } from '#/devices/deviceGroupsSlice';
import type { Room } from '#/devices/roomsSlice';
import { type BeepingStatus, VacuumCleanerWorkingModes } from '#/devices/vacuum';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import type { WidgetProps } from '../../widgets/widgetProps';
import { CommandButton, CommandRow } from './CommandButton';
import { useFindAll } from './useFind';
import { useVacuumCleanerGroup, VacuumCleanerGroupContext } from './vacuumContext';

/** Sends a value for each vacuum instead of one for the whole group, so that vacuums out of reach can be left out. */
const BATCH_CHANGE = { isBatchChange: true };

export function VacuumCleanerGroupControlsWidget({ entity }: WidgetProps<DeviceGroup | Room>) {
  const [styles] = useTheme(sheet);
  const productId = entity.devices[0]?.productId ?? '';
  const group = useMemo(() => ({ entityId: entity.id, productId }), [entity.id, productId]);
  return (
    <VacuumCleanerGroupContext value={group}>
      <View style={styles.column}>
        <ModeSelectionGroup />
        <SuctionPowerGroup />
        <FindRemoteDockGroup />
      </View>
    </VacuumCleanerGroupContext>
  );
}

/** Returns the value that the group's vacuums share, and `sendToAll`, which changes it on all that can be reached. */
function useSharedState<T>(traitId: string) {
  const { entityId } = useVacuumCleanerGroup();
  const [common, write, reported, messageKey] = useDeviceGroupState<T>(
    entityId,
    traitId,
    undefined,
    BATCH_CHANGE,
  );
  const sendToAll = (value: T) => {
    if (reported.length > 0) write(reported.map(({ localDeviceId }) => ({ localDeviceId, value })));
  };
  return { common, reported, messageKey, sendToAll };
}

function ModeSelectionGroup() {
  const { common, sendToAll } = useSharedState<number>(MODE_TRAIT_ID);
  return <ModeSelectionComponent activeMode={common} handleSelectFn={sendToAll} />;
}

function SuctionPowerGroup() {
  const { common, sendToAll } = useSharedState<number>(SUCTION_TRAIT_ID);
  return <SuctionPowerComponent activeSuctionPower={common} handleSelectFn={sendToAll} />;
}

function FindRemoteDockGroup() {
  const { t } = useTranslation();
  const mode = useSharedState<number>(MODE_TRAIT_ID);
  const find = useFindAll(useSharedState<BeepingStatus>(BEEPING_TRAIT_ID));
  return (
    <CommandRow>
      <CommandButton
        text={t('vacuum:commands:dock')}
        isActive={mode.common === VacuumCleanerWorkingModes.CHARGE_GO}
        onPress={() => mode.sendToAll(VacuumCleanerWorkingModes.CHARGE_GO)}
      />
      <CommandButton
        text={t('vacuum:commands:find:default')}
        isActive={find.isActive}
        onPress={find.toggle}
      />
    </CommandRow>
  );
}

const sheet = createThemedStyles(({ size }) => ({
  column: { gap: size.l, marginBottom: size.l },
}));
