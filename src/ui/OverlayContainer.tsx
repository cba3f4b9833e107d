import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';

interface OverlayContainerProps {
  back: ReactNode;
  front: ReactNode;
  containerStyle?: StyleProp<ViewStyle>;
  backViewStyle?: StyleProp<ViewStyle>;
  frontViewStyle?: StyleProp<ViewStyle>;
}

/** Places one element over another, both centred. */
export const OverlayContainer = (props: OverlayContainerProps) => (
  <View style={[styles.centred, props.containerStyle]}>
    <View style={props.backViewStyle}>{props.back}</View>
    <View style={[styles.front, styles.centred, props.frontViewStyle]}>{props.front}</View>
  </View>
);

const styles = StyleSheet.create({
  centred: { alignItems: 'center', justifyContent: 'center' },
  front: { position: 'absolute', zIndex: 1 },
});
