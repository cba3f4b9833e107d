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
  /** Called on every press. The parent updates the selection. */
  onSelect(device: DeviceRecord): void;
  deviceFilterFn?(device: DeviceRecord): boolean;
  /** Shown at the end of the list if some devices aren't listed. */
  hiddenDevicesHint?: string;
  style?: StyleProp<ViewStyle>;
}

/** A checklist of the home's devices. It fills the remaining space. */
export function DeviceSelection(props: DeviceSelectionProps) {
  const { label, selectedDevices, onSelect, deviceFilterFn, hiddenDevicesHint, style } = props;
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
          // The hint scrolls with the rows, because a fixed hint would leave them too little space on short screens.
          ListFooterComponent={
            hiddenDevicesHint && offered.length < devices.length ? (
              <Label small text={hiddenDevicesHint} style={[styles.note, styles.hint]} />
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
