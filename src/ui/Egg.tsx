import { type ReactNode, useEffect, useRef } from 'react';
import { type GestureResponderEvent, type StyleProp, View, type ViewStyle } from 'react-native';
import { handlesEveryDrag } from './gestures';
import { strokeOf } from './strokeOf';

const MAX_STROKES = 30;

interface EggProps {
  /** Strokes to catch: U, D, L, R and T for a tap. */
  setps?: string;
  /** Milliseconds after which a pause starts the sequence anew. */
  timeLimit?: number;
  onCatch?(): void;
  onAction?(letter: string): void;
  style?: StyleProp<ViewStyle>;
  children?: ReactNode;
}

/** Catches a hidden sequence of strokes drawn on its content. */
export function Egg({
  setps = 'RTLDUTRDLU',
  timeLimit = 2000,
  onCatch,
  onAction,
  style,
  children,
}: EggProps) {
  const start = useRef({ x: 0, y: 0 });
  const strokes = useRef('');
  const reset = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(reset.current), []);

  const finishStroke = ({ nativeEvent }: GestureResponderEvent) => {
    const letter = strokeOf(nativeEvent.pageX - start.current.x, nativeEvent.pageY - start.current.y);
    onAction?.(letter);
    clearTimeout(reset.current);
    reset.current = setTimeout(() => {
      strokes.current = '';
    }, timeLimit);
    strokes.current = (strokes.current + letter).slice(-MAX_STROKES);
    if (strokes.current.includes(setps.toUpperCase())) {
      strokes.current = '';
      onCatch?.();
    }
  };

  return (
    <View
      style={[handlesEveryDrag, style]}
      onStartShouldSetResponder={() => true}
      onResponderTerminationRequest={() => false}
      onResponderGrant={({ nativeEvent }) => {
        start.current = { x: nativeEvent.pageX, y: nativeEvent.pageY };
      }}
      onResponderRelease={finishStroke}
    >
      {children}
    </View>
  );
}
