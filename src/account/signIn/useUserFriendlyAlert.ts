import { useTranslation } from 'react-i18next';
import { logS } from '#/core/logging/log';
import { describeFailure } from '#/core/requests/request';
import { AlertType, useAlert } from '#/ui/alerts/AlertProvider';

/** Tells the user of a failure that nobody has told of yet. */
export function useUserFriendlyAlert(): (failure: unknown) => void {
  const { t } = useTranslation();
  const { show } = useAlert();
  return (failure) => {
    logS('account', describeFailure(failure).message);
    show({
      title: t('error:userFriendly:title'),
      message: t('error:userFriendly:message'),
      type: AlertType.ERROR,
    });
  };
}
