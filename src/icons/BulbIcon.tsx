import { Path } from 'react-native-svg';
import { Canvas } from './drawing/Canvas';
import type { IconProps } from './IconProps';
import { lampShapeOf } from './iconIds';
import { lampPaths } from './outlines.generated';

/** The outline of a lamp or LED strip, in the shape of the product and with rays of light. */
export function BulbIcon({
  productId,
  iconColor = '#fff',
  size = 32,
  ...rest
}: IconProps & { productId?: string }) {
  return (
    <Canvas width={size} height={size} viewBox="0 0 32 32" {...rest}>
      <Path d={lampPaths.get(lampShapeOf(productId))} fill={iconColor} fillRule="evenodd" />
    </Canvas>
  );
}
