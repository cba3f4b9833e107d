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

/** Only the members that can be reached are told. */
const TO_EACH = { isBatchChange: true };

/** What several robot vacuums can be told at once. */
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

/** What the members have in common, and a way to tell all those that can be reached. */
function useSharedState<T>(traitId: string) {
  const { entityId } = useVacuumCleanerGroup();
  const [common, write, reported, messageKey] = useDeviceGroupState<T>(entityId, traitId, undefined, TO_EACH);
  const tellAll = (value: T) => {
    if (reported.length > 0) write(reported.map(({ localDeviceId }) => ({ localDeviceId, value })));
  };
  return { common, reported, messageKey, tellAll };
}

function ModeSelectionGroup() {
  const { common, tellAll } = useSharedState<number>(MODE_TRAIT_ID);
  return <ModeSelectionComponent activeMode={common} handleSelectFn={tellAll} />;
}

function SuctionPowerGroup() {
  const { common, tellAll } = useSharedState<number>(SUCTION_TRAIT_ID);
  return <SuctionPowerComponent activeSuctionPower={common} handleSelectFn={tellAll} />;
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
        onPress={() => mode.tellAll(VacuumCleanerWorkingModes.CHARGE_GO)}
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
