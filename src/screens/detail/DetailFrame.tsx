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
  /** What the device or group is; missing with all the rest while nothing is known of it. */
  header?: ReactNode;
  /** What it can do, while somebody listens. */
  widgets?: ReactNode;
  children?: ReactNode;
}

/** The screen of a device or group, whose widgets can lay something over its bottom. */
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
