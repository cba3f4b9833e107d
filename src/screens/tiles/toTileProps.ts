import type { WidgetProps } from '../widgets/widgetProps';
import type { TileProps } from './TileFrame';

export const toTileProps = ({
  navigateToDetails,
  isActive,
  onLongPress,
}: Pick<WidgetProps, 'navigateToDetails' | 'isActive' | 'onLongPress'>): TileProps => ({
  onPress: navigateToDetails,
  isActive,
  onLongPress,
});
