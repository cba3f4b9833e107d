/*
 * Shows one button for all devices of a group or room and switches them together. The product
 * family of the group selects a `GroupKind`, which says what property to read and write, how the
 * button looks, and which status prevails when members differ. `GroupButton` combines the members'
 * values into one status, and a press sends the opposite status to the group.
 */
import { useSelector } from 'react-redux';
import type { ConnectionStatus } from '#/communication/connections/connection';
import { rgbToHex } from '#/core/colors/colorTexts';
import type { DeviceGroup } from '#/devices/deviceGroupsSlice';
import { getDeviceGroupInfo } from '#/devices/groupRepresentative';
import { DevicePowerStatus } from '#/devices/products/deviceTypes';
import { getIdentTypeByProductId, type IdentVariants } from '#/devices/products/productFamily';
import { CleaningTraitId, StatusTraitId } from '#/devices/products/traitIds';
import type { Room } from '#/devices/roomsSlice';
import { ControlNameContext } from '#/ui/controlName';
import { getEntity } from '../groups/groupMembers';
import { useDeviceGroupState } from '../groups/useDeviceGroupState';
import { useGroupColorByColorMode } from '../lamps/useGroupColorByColorMode';
import { StatusButton, StatusControlEmptyView, type StatusLook } from './StatusButton';

const { ON, OFF } = DevicePowerStatus;

interface GroupKind {
  traitId: string;
  look: StatusLook;
  /** The status that the group shows if any member has it: "on" for lamps, "off" for appliances. */
  decidingStatus: DevicePowerStatus;
}

const lamps: GroupKind = { traitId: StatusTraitId, look: 'power', decidingStatus: ON };
const shields: GroupKind = { traitId: StatusTraitId, look: 'tintedPower', decidingStatus: ON };
const purifiers: GroupKind = { traitId: StatusTraitId, look: 'run', decidingStatus: OFF };
const vacuums: GroupKind = { traitId: CleaningTraitId, look: 'run', decidingStatus: OFF };

/**
 * Families without an entry are treated as lamps.
 */
const kinds: Partial<Record<IdentVariants, GroupKind>> = {
  zr2: vacuums,
  ledshield: shields,
  airpurifier: purifiers,
  drinu: purifiers,
};

interface StatusGroupControlProps {
  /** The id of a device group or room. */
  entityId: string;
  connectionStatus?: ConnectionStatus;
}

export function StatusGroupControl({ entityId, connectionStatus }: StatusGroupControlProps) {
  const entity = useSelector(getEntity(entityId));
  // Covers both an unknown id and an entity without devices, so `GroupButton` can count on at
  // least one member.
  if (!entity?.devices.length) return <StatusControlEmptyView />;
  return (
    <ControlNameContext value={entity.name}>
      <GroupButton entity={entity} connectionStatus={connectionStatus} />
    </ControlNameContext>
  );
}

interface GroupButtonProps {
  entity: DeviceGroup | Room;
  connectionStatus?: ConnectionStatus;
}

function GroupButton({ entity, connectionStatus }: GroupButtonProps) {
  // One product stands for the whole group, so in a mixed group its family decides for all
  // members.
  const family = getIdentTypeByProductId(getDeviceGroupInfo(entity).productId);
  const { traitId, look, decidingStatus } = (family && kinds[family]) ?? lamps;
  const [, setStatus, members] = useDeviceGroupState<string>(entity.id, traitId);
  const color = useGroupColorByColorMode(entity.id);
  // Lamps with "off" and "on" give "on", while purifiers with the same values give "off". A member
  // that has reported nothing never decides: if all are silent, lamps show "off" and appliances
  // "on".
  const status = members.some(({ value }) => value === decidingStatus)
    ? decidingStatus
    : decidingStatus === ON
      ? OFF
      : ON;
  const isLight = decidingStatus === ON;
  // Missing fade times become 0, so lights get both times with every press. `in` is a reserved
  // word and has to be renamed here.
  const { in: fadeIn = 0, out = 0 } = entity.temp_fade ?? {};
  return (
    <StatusButton
      look={look}
      connectionStatus={connectionStatus}
      isOn={status === ON}
      tint={rgbToHex(color)}
      onPress={() =>
        setStatus(status === ON ? OFF : ON, isLight ? { temp_fade: { in: fadeIn, out } } : undefined)
      }
    />
  );
}
