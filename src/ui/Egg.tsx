import { type ReactNode, useEffect, useRef } from 'react';
import { type GestureResponderEvent, type StyleProp, View, type ViewStyle } from 'react-native';
import { handlesEveryDrag } from './gestures';
import { strokeOf } from './strokeOf';

const MAX_STROKES = 30;

interface EggProps {
  /** The strokes to recognise: U, D, L and R for up, down, left and right, and T for a tap. */
  setps?: string;
  /** The longest pause between two strokes, in milliseconds. After that, the sequence has to start again. */
  timeLimit?: number;
  onCatch?(): void;
  onAction?(letter: string): void;
  style?: StyleProp<ViewStyle>;
  children?: ReactNode;
}

/** Calls `onCatch` when the user draws a secret sequence of strokes on the content. */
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
  const resetTimer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(resetTimer.current), []);

  const finishStroke = ({ nativeEvent }: GestureResponderEvent) => {
    const letter = strokeOf(nativeEvent.pageX - start.current.x, nativeEvent.pageY - start.current.y);
    onAction?.(letter);
    clearTimeout(resetTimer.current);
    resetTimer.current = setTimeout(() => {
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
