import { Text, View } from 'react-native';
import { useSelector } from 'react-redux';
import { useConnectionState } from '#/communication/connections/connectionReaders';
import { useCommandState } from '#/control/deviceStateContext';
import { ownEntry } from '#/core/ownEntry';
import { getDeviceById } from '#/devices/devicesSlice';
import { getRoutineState } from '#/devices/schedules/routinesSlice';
import { Button } from '#/ui/Button';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { ibmWeights } from '#/ui/theme/typography';
import { describeState } from './describeState';

/** How many keys of the state fit in the left column. */
const LEFT_ROWS = 15;

/** Shows administrators everything that a device reports, and the routines stored on it. */
export function DebugView({ entityId }: { entityId: string }) {
  const [styles] = useTheme(sheet);
  const state = describeState(useConnectionState(entityId) ?? {});
  return (
    <View>
      <RoutineList entityId={entityId} />
      <View style={styles.columns}>
        {[state.slice(0, LEFT_ROWS), state.slice(LEFT_ROWS)].map((rows, index) => (
          <View key={index} style={styles.column}>
            {rows.map(([key, value]) => (
              <View key={key} style={[styles.box, styles.row]}>
                <Text style={styles.key}>{key}</Text>
                <Text style={[styles.value, styles.shrinking]}>{value}</Text>
              </View>
            ))}
          </View>
        ))}
      </View>
    </View>
  );
}

function RoutineList({ entityId }: { entityId: string }) {
  const [styles] = useTheme(sheet);
  const { sendCommand } = useCommandState();
  const routines = useSelector(getRoutineState);
  const device = useSelector(getDeviceById(entityId));
  const stored = device?.routineInfoList?.filter(({ id }) => id !== 0) ?? [];

  // The answer updates the device's record. Without an answer, the list doesn't change.
  const refresh = () => void sendCommand(entityId, 'routine', { action: 'list' })?.catch(() => {});

  return (
    <>
      <Button text="Refresh Routine List" onPress={refresh} style={styles.refresh} />
      <View style={styles.box}>
        <Text style={styles.key}>Routine info list</Text>
        {stored.map(({ id }, index) => {
          const routine = ownEntry(routines, id);
          return (
            <Text key={id} style={styles.value}>
              {`${index + 1}) routine_name ${routine?.name ?? ''} === routine_id ${routine?.id ?? ''}`}
            </Text>
          );
        })}
      </View>
    </>
  );
}

const sheet = createThemedStyles(({ white, black, red }) => ({
  refresh: { marginVertical: 20 },
  box: { padding: 4, borderRadius: 4, backgroundColor: white },
  columns: { flexDirection: 'row', justifyContent: 'space-between', marginTop: 10 },
  column: { width: 165 },
  row: { flexDirection: 'row', justifyContent: 'space-between', gap: 4, marginVertical: 2 },
  key: { ...ibmWeights.regular, fontSize: 12, color: black },
  value: { ...ibmWeights.regular, fontSize: 12, color: red },
  shrinking: { flexShrink: 1, textAlign: 'right' },
}));
