import type { WidgetProps } from '../widgets/widgetProps';
import type { TileProps } from './TileFrame';

/** What a widget of the home screen hands on to its tile, whose press opens the entity's own screen. */
export const toTileProps = ({
  navigateToDetails,
  isActive,
  onLongPress,
}: Pick<WidgetProps, 'navigateToDetails' | 'isActive' | 'onLongPress'>): TileProps => ({
  onPress: navigateToDetails,
  isActive,
  onLongPress,
});
