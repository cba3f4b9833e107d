import { useSelector } from 'react-redux';
import { useDeviceConnectionType } from '#/communication/connections/connectionReaders';
import { useDebugStore } from '#/core/debugStore';
import { getDeviceById } from '#/devices/devicesSlice';
import { Label } from '#/ui/Label';

interface RoutineDebugViewProps {
  localDeviceId: string;
}

/** How a device is connected, its open slots and its routines, in one line for administrators. */
export const RoutineDebugView = ({ localDeviceId }: RoutineDebugViewProps) =>
  useDebugStore(({ isDebug }) => isDebug) ? <Summary localDeviceId={localDeviceId} /> : null;

function Summary({ localDeviceId }: RoutineDebugViewProps) {
  const connectionType = useDeviceConnectionType(localDeviceId);
  const device = useSelector(getDeviceById(localDeviceId));
  const routines = device?.routineInfoList?.filter(({ id }) => id !== 0) ?? [];
  return (
    <Label
      secondary
      numberOfLines={1}
      text={`${connectionType} | OS:${device?.openSlotCount ?? ''} | R: ${routines.length}`}
    />
  );
}
