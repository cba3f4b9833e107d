import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useState } from 'react';
import { ENVIRONMENT, getApiEndpoint, getEnv, getMqttEndpoint } from '#/core/environment';
import { warnS } from '#/core/logging/log';
import { defaultLocale, getLocale } from '#/i18n/locale';

export interface Surroundings {
  environment: string;
  language: string;
  api?: string;
  mqtt?: string;
}

/** The servers and the language of the moment, read whenever the screen comes to the front. */
export function useSurroundings(): Surroundings {
  const [surroundings, setSurroundings] = useState<Surroundings>({
    environment: ENVIRONMENT,
    language: defaultLocale,
  });
  useFocusEffect(
    useCallback(() => {
      Promise.all([getEnv(), getLocale(), getApiEndpoint(), getMqttEndpoint()]).then(
        ([environment, language, api, mqtt]) => setSurroundings({ environment, language, api, mqtt }),
        (error) => warnS('useSurroundings', 'The choices could not be read', error),
      );
    }, []),
  );
  return surroundings;
}
