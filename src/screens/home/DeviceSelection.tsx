import { useTranslation } from 'react-i18next';
import { FlatList, type StyleProp, View, type ViewStyle } from 'react-native';
import { useSelector } from 'react-redux';
import type { DeviceRef } from '#/devices/deviceRef';
import { type DeviceRecord, getDeviceList } from '#/devices/devicesSlice';
import { Box } from '#/ui/Box';
import { CheckItem } from '#/ui/CheckItem';
import { Label } from '#/ui/Label';
import { ProductIcon } from '#/ui/ProductIcon';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';

interface DeviceSelectionProps {
  label: string;
  selectedDevices: readonly Pick<DeviceRef, 'localDeviceId'>[];
  /** On every press; the owner changes its selection. */
  onSelect(device: DeviceRecord): void;
  /** Keeps devices off the list. */
  deviceFilterFn?(device: DeviceRecord): boolean;
  /** Ends the list while devices are kept off it. */
  leftOutHint?: string;
  style?: StyleProp<ViewStyle>;
}

/** The devices of the home as a check list, which takes the room that is left. */
export function DeviceSelection(props: DeviceSelectionProps) {
  const { label, selectedDevices, onSelect, deviceFilterFn, leftOutHint, style } = props;
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  const devices = useSelector(getDeviceList);
  const offered = deviceFilterFn ? devices.filter(deviceFilterFn) : devices;
  const ticked = new Set(selectedDevices.map(({ localDeviceId }) => localDeviceId));
  return (
    <View style={[styles.selection, style]}>
      <Label secondary text={label} style={styles.label} />
      <Box style={styles.card}>
        <FlatList
          data={offered}
          keyExtractor={({ localDeviceId }) => localDeviceId}
          renderItem={({ item, index }) => (
            <CheckItem
              divider={index < offered.length - 1}
              label={item.name ?? ''}
              value={ticked.has(item.localDeviceId)}
              leftElement={
                <View style={styles.icon}>
                  <ProductIcon productId={item.productId} />
                </View>
              }
              style={styles.row}
              onPress={() => onSelect(item)}
            />
          )}
          ListEmptyComponent={<Label small text={`${t('tasks:available_devices')}: 0`} style={styles.note} />}
          // Beside the list it would take the rows' place on a low phone.
          ListFooterComponent={
            leftOutHint && offered.length < devices.length ? (
              <Label small text={leftOutHint} style={[styles.note, styles.hint]} />
            ) : undefined
          }
          alwaysBounceVertical={false}
          showsVerticalScrollIndicator={false}
        />
      </Box>
    </View>
  );
}

const sheet = createThemedStyles(({ text, quiet, size }) => ({
  selection: { flex: 1 },
  label: { color: text, marginBottom: size.m },
  card: { flexShrink: 1, flexDirection: 'column', padding: 0, overflow: 'hidden' },
  row: { backgroundColor: 'transparent' },
  note: { padding: size.l, textAlign: 'center' },
  hint: { color: quiet },
  icon: { marginRight: size.m },
}));
