import { Box } from '#/ui/Box';
import { Label } from '#/ui/Label';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import type { Entity } from './widgetProps';

/** Stands for an entity whose product says nothing that this app could draw. */
export function ErrorWidget({ entity }: { entity: Entity }) {
  const [styles] = useTheme(sheet);
  return (
    <Box style={styles.card}>
      <Label text="Error while loading the config" />
      <Label text={`Device: ${entity.name ?? ''}`} />
    </Box>
  );
}

const sheet = createThemedStyles(({ size }) => ({
  card: { flexDirection: 'column', marginBottom: 12, borderRadius: size.borderRadius },
}));
