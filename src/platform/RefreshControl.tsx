import { useEffect, useRef, useState } from 'react';
import type { RefreshControlProps } from 'react-native';
import { ActivityIndicator } from './ActivityIndicator';
import { followPull } from './pullGesture';

/** How far the list has to be pulled down to refresh it, in pixels. */
const THRESHOLD = 70;
const SIZE = 40;

/**
 * Pull-to-refresh for a ScrollView or FlatList: pass it as `refreshControl`. The list renders this control before its
 * content, so the parent of this control is the element that scrolls.
 */
export function RefreshControl({
  refreshing,
  onRefresh,
  enabled = true,
  progressViewOffset = 0,
  tintColor,
  colors,
  progressBackgroundColor,
}: RefreshControlProps) {
  const element = useRef<HTMLDivElement>(null);
  const refresh = useRef(onRefresh);
  refresh.current = onRefresh;
  const [pulled, setPulled] = useState(0);

  useEffect(() => {
    const scroller = element.current?.parentElement;
    if (!scroller || !enabled || refreshing) return;
    return followPull(scroller, {
      // The further the list is pulled, the more it resists.
      onPull: (distance) => setPulled(THRESHOLD * (1 - Math.exp(-distance / THRESHOLD))),
      onRelease: (distance) => {
        setPulled(0);
        if (distance >= THRESHOLD) refresh.current?.();
      },
    });
  }, [enabled, refreshing]);

  const offset = refreshing ? THRESHOLD * 0.8 : pulled;
  return (
    <div ref={element} style={{ position: 'sticky', top: 0, height: 0, zIndex: 1, pointerEvents: 'none' }}>
      <div
        style={{
          position: 'absolute',
          top: progressViewOffset - SIZE,
          left: `calc(50% - ${SIZE / 2}px)`,
          width: SIZE,
          height: SIZE,
          display: offset > 0 ? 'grid' : 'none',
          placeItems: 'center',
          borderRadius: SIZE,
          background: String(progressBackgroundColor ?? '#ffffff'),
          boxShadow: '0 1px 5px rgb(0 0 0 / 35%)',
          transform: `translateY(${offset}px) rotate(${refreshing ? 0 : offset * 4}deg)`,
        }}
      >
        <ActivityIndicator animating={refreshing} hidesWhenStopped={false} color={tintColor ?? colors?.[0]} />
      </div>
    </div>
  );
}
