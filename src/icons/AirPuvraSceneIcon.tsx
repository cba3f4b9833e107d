import type { Ref } from 'react';
import { Animated } from 'react-native';
import { Path } from 'react-native-svg';
import { Canvas } from './drawing/Canvas';
import type { IconProps } from './IconProps';
import { scenePaths } from './outlines.generated';

interface AirPuvraSceneIconProps extends IconProps {
  /** The id of a scene icon. Any other text shows the star. */
  icon?: string;
  /** A colour that the caller animates. It takes precedence over `iconColor`. */
  animatedColor?: Animated.AnimatedInterpolation<string>;
}

const AnimatedCanvas = /* @__PURE__ */ Animated.createAnimatedComponent(Canvas);
interface SceneProps {
  d?: string;
  fill?: string;
  ref?: Ref<Path>;
}
/** The animation updates the path through its ref. */
const AnimatedPath = /* @__PURE__ */ Animated.createAnimatedComponent(({ d, fill, ref }: SceneProps) => (
  <Path ref={ref} d={d} fill={fill} />
));

export function AirPuvraSceneIcon({
  icon,
  animatedColor,
  iconColor,
  size = 32,
  ...rest
}: AirPuvraSceneIconProps) {
  return (
    <AnimatedCanvas width={size} height={size} viewBox="0 0 32 32" {...rest}>
      <AnimatedPath
        d={scenePaths.get(icon ?? '') ?? scenePaths.get('scene_star')}
        fill={animatedColor || iconColor}
      />
    </AnimatedCanvas>
  );
}
