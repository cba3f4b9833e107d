import { useEffect, useRef, useState } from 'react';
import { Image, type ImageStyle, type StyleProp } from 'react-native';
import { FIRST_PAUSE, MS_IN_A_MINUTE } from '#/core/time';

interface RemoteImageProps {
  uri: string | undefined;
  style?: StyleProp<ImageStyle>;
}

const LONGEST_PAUSE = 60 * MS_IN_A_MINUTE;

/** A picture that the cloud has. While it doesn't come, it is asked for ever more seldom: it may be gone. */
export function RemoteImage({ uri, style }: RemoteImageProps) {
  const [attempt, setAttempt] = useState(0);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);
  return (
    <Image
      key={attempt}
      source={uri ? { uri } : undefined}
      onError={() => {
        const pause = Math.min(FIRST_PAUSE * 2 ** attempt, LONGEST_PAUSE);
        timer.current = setTimeout(() => setAttempt(attempt + 1), pause);
      }}
      style={style}
    />
  );
}
