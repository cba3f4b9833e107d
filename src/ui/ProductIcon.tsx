/*
 * Picks an icon by the ident type of a product and draws it in the theme's text colour. Types
 * without their own case fall back to the bulb, which is also the only icon that receives the
 * product id.
 */
import { getIdentTypeByProductId } from '#/devices/products/productFamily';
import { AirPuvraConnected, BulbIcon, LiftMyGloWIcon, VacuumIcon } from '#/icons';
import { defaultStyleSheetFactory, useTheme } from './theme/createThemedStyles';

export function ProductIcon({ productId, size = 32 }: { productId: string; size?: number }) {
  const [, { text }] = useTheme(defaultStyleSheetFactory);
  switch (getIdentTypeByProductId(productId)) {
    case 'zr2':
      return <VacuumIcon size={size} iconColor={text} />;
    case 'ledshield':
      return <LiftMyGloWIcon size={size} iconColor={text} />;
    case 'airpurifier':
      return <AirPuvraConnected size={size} textColor={text} />;
    default:
      return <BulbIcon size={size} productId={productId} iconColor={text} />;
  }
}
