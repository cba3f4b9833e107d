import type { ReactNode } from 'react';
import { BrightnessControl } from '#/control/lamps/BrightnessControl';
import { BrightnessGroupControl } from '#/control/lamps/BrightnessGroupControl';
import type { DeviceGroup } from '#/devices/deviceGroupsSlice';
import type { DeviceRecord } from '#/devices/devicesSlice';
import type { Room } from '#/devices/roomsSlice';
import { Box } from '#/ui/Box';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import type { WidgetProps } from '../widgets/widgetProps';

/** The controls for lamps that can only be dimmed. */
export const LampBrightness = ({ entity }: WidgetProps<DeviceRecord>) => (
  <Card>
    <BrightnessControl localDeviceId={entity.localDeviceId} />
  </Card>
);

export const LampGroupBrightness = ({ entity }: WidgetProps<DeviceGroup | Room>) => (
  <Card>
    <BrightnessGroupControl entityId={entity.id} />
  </Card>
);

function Card({ children }: { children: ReactNode }) {
  const [styles] = useTheme(sheet);
  return <Box style={styles.card}>{children}</Box>;
}

const sheet = createThemedStyles(({ size }) => ({
  card: { flexDirection: 'column', marginBottom: size.l },
}));
