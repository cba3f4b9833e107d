import { useEffect, useRef, useState } from 'react';
import { Image, type ImageStyle, type StyleProp } from 'react-native';
import { FIRST_RETRY_DELAY, MS_IN_A_MINUTE } from '#/core/time';
import { onNetworkChange } from '#/platform/network';

interface RemoteImageProps {
  uri: string | undefined;
  style?: StyleProp<ImageStyle>;
}

const MAX_RETRY_DELAY = 60 * MS_IN_A_MINUTE;

/**
 * Failed downloads are retried with backoff, so that a picture that no longer exists isn't requested all the time. When
 * the phone is online again, the app retries immediately.
 */
export function RemoteImage({ uri, style }: RemoteImageProps) {
  const [attempt, setAttempt] = useState(0);
  const [hasFailed, setHasFailed] = useState(false);
  const failures = useRef(0);
  useEffect(() => {
    if (!hasFailed) return;
    const retry = () => {
      setHasFailed(false);
      setAttempt(attempt + 1);
    };
    const timer = setTimeout(retry, Math.min(FIRST_RETRY_DELAY * 2 ** failures.current++, MAX_RETRY_DELAY));
    const unsubscribe = onNetworkChange(({ isInternetReachable }) => {
      if (!isInternetReachable) return;
      failures.current = 0;
      retry();
    });
    return () => {
      clearTimeout(timer);
      unsubscribe();
    };
  }, [hasFailed, attempt]);
  return (
    <Image
      key={attempt}
      source={uri ? { uri } : undefined}
      onError={() => setHasFailed(true)}
      style={style}
    />
  );
}
