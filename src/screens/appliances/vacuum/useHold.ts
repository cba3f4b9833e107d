import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useEffect, useRef, useState } from 'react';
import type { GestureResponderEvent } from 'react-native';
import { onAppStateChange } from '#/platform/appState';

interface HoldOptions<Part> {
  /** Returns the part at a position, which is relative to the top left corner of the area. */
  partAt(x: number, y: number): Part | undefined;
  onStart(part: Part): void;
  /** Called exactly once after each start, whatever has ended the hold. */
  onEnd(): void;
}

/**
 * Handles an area whose parts work only while the user holds them down with a finger or key. A hold also ends when the
 * finger leaves the part, or when the screen or the app is hidden.
 */
export function useHold<Part>({ partAt, onStart, onEnd }: HoldOptions<Part>) {
  const [held, setHeld] = useState<Part>();
  const running = useRef<{ part: Part; onEnd(): void }>(undefined);

  const end = useCallback(() => {
    const hold = running.current;
    running.current = undefined;
    setHeld(undefined);
    hold?.onEnd();
  }, []);
  const start = (part: Part | undefined) => {
    if (part === undefined || running.current) return;
    running.current = { part, onEnd };
    setHeld(part);
    onStart(part);
  };

  useFocusEffect(useCallback(() => end, [end]));
  useEffect(() => onAppStateChange((state) => state === 'background' && end()), [end]);

  const partUnder = ({ nativeEvent }: GestureResponderEvent) =>
    partAt(nativeEvent.locationX, nativeEvent.locationY);
  return {
    held,
    touchHandlers: {
      onStartShouldSetResponderCapture: (event: GestureResponderEvent) => partUnder(event) !== undefined,
      onResponderTerminationRequest: () => false,
      onResponderGrant: (event: GestureResponderEvent) => start(partUnder(event)),
      onResponderMove(event: GestureResponderEvent) {
        if (running.current && partUnder(event) !== running.current.part) end();
      },
      onResponderRelease: end,
      onResponderTerminate: end,
    },
    keyHandlers: (part: Part) => ({
      onKeyDown(event: { key: string; preventDefault(): void }) {
        if (event.key !== ' ' && event.key !== 'Enter') return;
        event.preventDefault();
        start(part);
      },
      onKeyUp: end,
      // Pressing another part with the mouse blurs this one. That must not end the hold of the other part.
      onBlur: () => running.current?.part === part && end(),
    }),
  };
}
