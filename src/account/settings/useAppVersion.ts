import { useEffect, useState } from 'react';
import { getPhoneFacts } from '#/platform/device';

/** Returns the app's version and build, such as "1.0.0.12", or "" until the phone has responded. */
export function useAppVersion(): string {
  const [version, setVersion] = useState('');
  useEffect(() => {
    getPhoneFacts().then(
      ({ appVersion, buildNumber }) => setVersion(`${appVersion}.${buildNumber}`),
      () => {}, // the version stays empty
    );
  }, []);
  return version;
}
