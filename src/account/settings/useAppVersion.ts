import { useEffect, useState } from 'react';
import { getPhoneFacts } from '#/platform/device';

/** Version and build of the app, such as "1.0.0.12"; empty until the phone has told them. */
export function useAppVersion(): string {
  const [version, setVersion] = useState('');
  useEffect(() => {
    getPhoneFacts().then(
      ({ appVersion, buildNumber }) => setVersion(`${appVersion}.${buildNumber}`),
      () => {}, // the place stays empty
    );
  }, []);
  return version;
}
