import { useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { isPhoneOffline } from '#/core/connectivity';
import { logS } from '#/core/logging/log';
import { NoNumberLeft } from '#/core/numbers';
import { describeFailure } from '#/core/requests/request';
import { AlertType, useAlert } from './alerts/AlertProvider';

/**
 * Returns a function that runs a task for the user. Further calls are ignored until the task has finished. If the task
 * rejects, an alert is shown, so it should resolve if the user has already been informed of the failure.
 */
export function useUserTask<Args extends unknown[]>(task: (...args: Args) => Promise<unknown>) {
  const { t } = useTranslation();
  const { show } = useAlert();
  const isRunning = useRef(false);
  const [isBusy, setIsBusy] = useState(false);

  const run = async (...args: Args): Promise<void> => {
    if (isRunning.current) return;
    isRunning.current = true;
    setIsBusy(true);
    try {
      await task(...args);
    } catch (failure) {
      logS('useUserTask', describeFailure(failure).message);
      const reason =
        failure instanceof NoNumberLeft ? 'full' : (await isPhoneOffline()) ? 'offline' : 'userFriendly';
      show({
        title: t(`error:${reason}:title`),
        message: t(`error:${reason}:message`),
        type: AlertType.ERROR,
      });
    }
    isRunning.current = false;
    setIsBusy(false);
  };
  return { run, isBusy };
}
