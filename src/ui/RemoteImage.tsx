import { useEffect, useRef, useState } from 'react';
import { Image, type ImageStyle, type StyleProp } from 'react-native';
import { FIRST_PAUSE, MS_IN_A_MINUTE } from '#/core/time';
import { onNetworkChange } from '#/platform/network';

interface RemoteImageProps {
  uri: string | undefined;
  style?: StyleProp<ImageStyle>;
}

const LONGEST_PAUSE = 60 * MS_IN_A_MINUTE;

/**
 * A picture that the cloud has. While it doesn't come, it is asked for ever more seldom, since it may be gone; and
 * at once when the phone is back in the network.
 */
export function RemoteImage({ uri, style }: RemoteImageProps) {
  const [attempt, setAttempt] = useState(0);
  const [isMissing, setIsMissing] = useState(false);
  const failures = useRef(0);
  useEffect(() => {
    if (!isMissing) return;
    const ask = () => {
      setIsMissing(false);
      setAttempt(attempt + 1);
    };
    const timer = setTimeout(ask, Math.min(FIRST_PAUSE * 2 ** failures.current++, LONGEST_PAUSE));
    const stop = onNetworkChange(({ isInternetReachable }) => {
      if (!isInternetReachable) return;
      failures.current = 0;
      ask();
    });
    return () => {
      clearTimeout(timer);
      stop();
    };
  }, [isMissing, attempt]);
  return (
    <Image
      key={attempt}
      source={uri ? { uri } : undefined}
      onError={() => setIsMissing(true)}
      style={style}
    />
  );
}
