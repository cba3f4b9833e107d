import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useState } from 'react';
import { ENVIRONMENT, getApiEndpoint, getEnv, getMqttEndpoint } from '#/core/environment';
import { warnS } from '#/core/logging/log';
import { defaultLocale, getLocale } from '#/i18n/locale';

export interface EnvironmentInfo {
  environment: string;
  language: string;
  api?: string;
  mqtt?: string;
}

/** Reads the information again whenever the screen gets the focus. */
export function useEnvironmentInfo(): EnvironmentInfo {
  const [info, setInfo] = useState<EnvironmentInfo>({
    environment: ENVIRONMENT,
    language: defaultLocale,
  });
  useFocusEffect(
    useCallback(() => {
      Promise.all([getEnv(), getLocale(), getApiEndpoint(), getMqttEndpoint()]).then(
        ([environment, language, api, mqtt]) => setInfo({ environment, language, api, mqtt }),
        (error) => warnS('useEnvironmentInfo', 'The servers and the language could not be read', error),
      );
    }, []),
  );
  return info;
}
