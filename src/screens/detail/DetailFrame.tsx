import { type ReactNode, useEffect, useMemo, useState } from 'react';
import { View } from 'react-native';
import { useLastShown } from '#/devices/useLastShown';
import type { HeaderConfig } from '#/ui/layouts/headerConfig';
import { ScreenLayout } from '#/ui/layouts/ScreenLayout';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { DetailContext } from './DetailContext';

interface DetailFrameProps {
  entityId: string;
  headerConfig: HeaderConfig;
  onScreenTap?(): void;
  /** Describes the device or group. Missing if the app has no record of it. */
  header?: ReactNode;
  /** The controls. Missing while no device is connected. */
  widgets?: ReactNode;
  children?: ReactNode;
}

/** The layout for the screen of a device or group. */
export function DetailFrame({ entityId, headerConfig, onScreenTap, ...content }: DetailFrameProps) {
  const { header, widgets, children } = useLastShown(entityId, content);
  const [styles] = useTheme(sheet);
  const [bottomElement, setBottomElement] = useState<ReactNode>();
  const screen = useMemo(() => ({ setBottomElement }), []);
  const hasWidgets = Boolean(widgets);
  useEffect(() => {
    if (!hasWidgets) setBottomElement(undefined);
  }, [hasWidgets]);
  return (
    <ScreenLayout
      headerConfig={headerConfig}
      screenBehavior={{ type: 'input', onScreenTap, bottomElement: hasWidgets && bottomElement }}
    >
      {header && <View style={styles.header}>{header}</View>}
      <DetailContext value={screen}>
        <View style={styles.widgets}>{widgets}</View>
      </DetailContext>
      {children}
    </ScreenLayout>
  );
}

const sheet = createThemedStyles(({ size }) => ({
  header: { marginBottom: size.l },
  widgets: { flex: 1, gap: size.l },
}));
