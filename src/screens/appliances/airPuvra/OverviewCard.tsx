import type { ReactNode } from 'react';
import { AnimationView } from '#/animations/AnimationView';
import { getAirQualityLevel } from '#/control/appliances/airQualityLevels';
import { useDebugStore } from '#/core/debugStore';
import { readFontScale } from '#/platform/fontScale';
import { Box } from '#/ui/Box';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';

interface OverviewCardProps {
  level?: number;
  /** Whether the card is for a single purifier. In debug mode, such a card has an extra line of text. */
  isSingle?: boolean;
  children: ReactNode;
}

/** The card with the state of purifiers, in front of a slow animation in the colour of the air quality. */
export function OverviewCard({ level, isSingle, children }: OverviewCardProps) {
  const [styles, , { isDark }] = useTheme(sheet);
  const isDebug = useDebugStore((store) => store.isDebug);
  const height = (isSingle && isDebug ? 88 : 78) * readFontScale();
  return (
    <Box style={styles.card}>
      <AnimationView
        source={getAirQualityLevel(level).overview}
        speed={0.1}
        style={[styles.light, isDark && styles.dimmed, { height }]}
      />
      {children}
    </Box>
  );
}

const sheet = createThemedStyles(() => ({
  card: { flexDirection: 'column', padding: 0, overflow: 'hidden' },
  light: { position: 'absolute', top: 0, left: 0, right: 0, width: '100%' },
  // The white texts of dark themes would be unreadable on the undimmed animation.
  dimmed: { opacity: 0.45 },
}));
