import { createContext, type PropsWithChildren, useCallback, useContext, useMemo, useRef } from 'react';
import { useSelector, useStore } from 'react-redux';
import { getAccountToken } from '#/core/account/accountSlice';
import type { StoreState } from '#/core/store/storeAccess';
import { useAlert } from '#/ui/alerts/AlertProvider';
import { LocalRestApiProvider } from '../../localRest/LocalRestApiProvider';
import { type CloudApi, createCloudApi } from './createCloudApi';

const nobody = { boundToken: '', readAccountToken: () => '', show: () => {}, handleLogout: () => {} };

/** Asks nobody and completes at once. */
const standBy = Object.fromEntries(
  Object.keys(createCloudApi(nobody)).map((name) => [name, async () => ({})]),
) as unknown as CloudApi;

const CloudApiContext = createContext(standBy);

/** Reads the token of the moment without following it. */
export function useOnDemandAccountTokenReader(): () => string | undefined {
  const store = useStore<Partial<StoreState>>();
  return useCallback(() => store.getState().account?.accountToken, [store]);
}

interface LogoutProps {
  /** Logs the user out whose token the cloud refuses. It must not call the cloud in the user's name. */
  handleLogout(): void;
}

export function CloudApiProvider({ children, handleLogout }: PropsWithChildren<LogoutProps>) {
  const boundToken = useSelector(getAccountToken);
  const readAccountToken = useOnDemandAccountTokenReader();
  const { show } = useAlert();

  const latest = useRef(handleLogout);
  latest.current = handleLogout;

  const api = useMemo(
    () =>
      createCloudApi({
        boundToken,
        readAccountToken,
        show,
        handleLogout: () => latest.current(),
      }),
    [boundToken, readAccountToken, show],
  );
  return <CloudApiContext value={api}>{children}</CloudApiContext>;
}

export const ApiProvider = ({ children, handleLogout }: PropsWithChildren<LogoutProps>) => (
  <LocalRestApiProvider>
    <CloudApiProvider handleLogout={handleLogout}>{children}</CloudApiProvider>
  </LocalRestApiProvider>
);

/** The cloud in the name of the user. A new record comes with every new token. */
export const useApi = (): CloudApi => useContext(CloudApiContext);
