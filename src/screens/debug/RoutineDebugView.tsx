import { useSelector } from 'react-redux';
import { useDeviceConnectionType } from '#/communication/connections/connectionReaders';
import { useDebugStore } from '#/core/debugStore';
import { getDeviceById } from '#/devices/devicesSlice';
import { Label } from '#/ui/Label';

interface RoutineDebugViewProps {
  localDeviceId: string;
}

/** Shows administrators a device's connection type, free slots and number of routines in one line. */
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
