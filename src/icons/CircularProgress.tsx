/*
 * Draws a ring for a percentage out of two equal circles: a full one in the inactive colour and,
 * over it, one whose dash is shifted so that just the filled part shows. Children lie centred on
 * top.
 */
import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import Svg, { Circle, type SvgProps } from 'react-native-svg';

interface CircularProgressProps extends SvgProps {
  /** How much of the ring is filled, from 0 to 100, clockwise from the top. */
  percentage: number;
  radius: number;
  strokeWidth: number;
  backgroundColor?: string;
  inactiveCircleColor?: string;
  activeCircleColor?: string;
  circleFillColor?: string;
  /** Shown in the middle of the ring. */
  children?: ReactNode;
  containerStyle?: StyleProp<ViewStyle>;
}

export function CircularProgress({
  percentage,
  radius,
  strokeWidth,
  backgroundColor = 'transparent',
  inactiveCircleColor = '#e0e0e0',
  activeCircleColor = '#3498db',
  circleFillColor = 'transparent',
  children,
  containerStyle,
  ...rest
}: CircularProgressProps) {
  // The dash is as long as the whole circle, and its offset hides the unfilled rest. With radius
  // 50 and 25 percent, 235.6 of 314.2 units are hidden.
  const circumference = 2 * Math.PI * radius;
  // Half of the stroke lies outside the radius, so this leaves spare room at the edges.
  const side = 2 * (radius + strokeWidth);
  const center = side / 2;
  // SVG circles start at three o'clock, so the rotation moves the start to the top.
  const ring = {
    cx: center,
    cy: center,
    r: radius,
    strokeWidth,
    fill: circleFillColor,
    transform: `rotate(-90 ${center} ${center})`,
  };
  return (
    <View style={[{ width: side, height: side, backgroundColor }, containerStyle]}>
      <Svg width={side} height={side} {...rest}>
        <Circle {...ring} stroke={inactiveCircleColor} />
        <Circle
          {...ring}
          stroke={activeCircleColor}
          strokeDasharray={circumference}
          strokeDashoffset={circumference * (1 - percentage / 100)}
        />
      </Svg>
      {children !== undefined && <View style={styles.content}>{children}</View>}
    </View>
  );
}

const styles = StyleSheet.create({
  content: { position: 'absolute', inset: 0, alignItems: 'center', justifyContent: 'center' },
});
