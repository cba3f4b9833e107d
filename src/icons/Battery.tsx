/*
 * Draws a battery whose filling shows the charge, with a sign for its state on top. The shapes are
 * painted in order, so the charging sign first gets a wide outline in `illustratorColor` that sets
 * it off from the filling.
 */
import { Path } from 'react-native-svg';
import { Canvas } from './drawing/Canvas';
import { FIXED_COLORS } from './drawing/fixedColors';
import { rect } from './drawing/paths';
import type { IconProps } from './IconProps';

interface BatteryProps extends IconProps {
  variant: 'error' | 'charging' | 'info' | 'connecting';
  /** From 0 to 100. */
  percentage: number;
}

/**
 * Inclusive, and applied only to `info`: at 20 the filling has the error colour, but while
 * charging it keeps `primaryColor`.
 */
const LOW_PERCENTAGE = 20;
/**
 * The dots of `connecting` are lines of length 0.01, which the round caps make visible.
 */
const SIGNS = {
  error: 'M10 9.5l5 5M15 9.5l-5 5',
  charging: 'M13.5 7.5L10 12.5h5l-3.5 5',
  connecting: 'M8.5 12v.01M12.5 12v.01M16.5 12v.01',
  info: '',
};

export function Battery({
  variant,
  percentage,
  iconColor = FIXED_COLORS.slate,
  errorColor,
  primaryColor,
  illustratorColor,
  size = 28,
  ...rest
}: BatteryProps) {
  // A full battery gives 17, and 10 percent gives 1.7, which is drawn 3 wide with a radius of 1.5.
  // At 0, or for the other variants, there is no filling.
  const level = variant === 'charging' || variant === 'info' ? (17 * percentage) / 100 : 0;
  return (
    <Canvas width={size} height={size} viewBox="0 0 28 24" {...rest}>
      <Path d="M25.5 9.5v5" stroke={iconColor} strokeWidth={2.5} strokeLinecap="round" />
      <Path d={rect(1, 5, 22, 14, 4)} fill={illustratorColor} stroke={iconColor} strokeWidth={1.5} />
      {level > 0 && (
        <Path
          d={rect(3.5, 7.5, Math.max(level, 3), 9, Math.min(2, Math.max(level, 3) / 2))}
          fill={variant === 'info' && percentage <= LOW_PERCENTAGE ? errorColor : primaryColor}
        />
      )}
      {variant === 'charging' && (
        <Path d={SIGNS.charging} stroke={illustratorColor} strokeWidth={5} strokeLinejoin="round" />
      )}
      <Path
        d={SIGNS[variant]}
        stroke={variant === 'error' ? errorColor : FIXED_COLORS.paper}
        strokeWidth={2}
        strokeLinecap="round"
        strokeLinejoin="round"
      />
    </Canvas>
  );
}
