import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useEffect, useRef, useState } from 'react';
import type { GestureResponderEvent } from 'react-native';
import { onAppStateChange } from '#/platform/appState';

interface HoldOptions<Part> {
  /** The part of the area under a finger, by its place from the area's left top. */
  partAt(x: number, y: number): Part | undefined;
  onStart(part: Part): void;
  /** Comes once for each start, however the hold has ended. */
  onEnd(): void;
}

/**
 * Something that goes on only while a finger or a key holds it. A hold ends as well when the finger
 * leaves its part, and with the screen or the app out of sight.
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
    /** For the keyboard, on each part. */
    keyHandlers: (part: Part) => ({
      onKeyDown(event: { key: string; preventDefault(): void }) {
        if (event.key !== ' ' && event.key !== 'Enter') return;
        event.preventDefault();
        start(part);
      },
      onKeyUp: end,
      // Another part that the mouse presses takes the focus from this one.
      onBlur: () => running.current?.part === part && end(),
    }),
  };
}
