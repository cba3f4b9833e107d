import type { WidgetProps } from '../widgets/widgetProps';
import type { TileProps } from './TileFrame';

/** Returns the props that a home screen widget passes to its tile. A press opens the entity's own screen. */
export const toTileProps = ({
  navigateToDetails,
  isActive,
  onLongPress,
}: Pick<WidgetProps, 'navigateToDetails' | 'isActive' | 'onLongPress'>): TileProps => ({
  onPress: navigateToDetails,
  isActive,
  onLongPress,
});
