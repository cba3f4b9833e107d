import { createContext, type PropsWithChildren, useContext, useEffect, useMemo } from 'react';
import { useSelector, useStore } from 'react-redux';
import { getAccountToken } from '#/core/account/accountSlice';
import type { StoreState } from '#/core/store/storeAccess';
import { useAlert } from '#/ui/alerts/AlertProvider';
import { LocalRestApiProvider } from '../../localRest/LocalRestApiProvider';
import { type CloudApi, createCloudApi } from './createCloudApi';
import { showLoginExpired, useRefusedLogin } from './refusedLogin';

const nobody = { boundToken: '', readAccountToken: () => '', show: () => {}, handleLogout: () => {} };

/** An API that sends no requests. All its calls resolve at once. */
const inactiveApi = Object.fromEntries(
  Object.keys(createCloudApi(nobody)).map((name) => [name, async () => ({})]),
) as unknown as CloudApi;

const CloudApiContext = createContext(inactiveApi);

interface LogoutProps {
  /** Logs out a user whose token the cloud refuses. This must not send requests in the user's name. */
  handleLogout(): void;
}

function CloudApiProvider({ children, handleLogout }: PropsWithChildren<LogoutProps>) {
  const store = useStore<StoreState>();
  const boundToken = useSelector(getAccountToken);
  const { show } = useAlert();
  const loginContext = useMemo(() => {
    const readAccountToken = () => getAccountToken(store.getState());
    return { boundToken, readAccountToken, show, handleLogout };
  }, [boundToken, store, show, handleLogout]);
  const api = useMemo(() => createCloudApi(loginContext), [loginContext]);
  const refusedToken = useRefusedLogin(({ token }) => token);
  useEffect(() => {
    if (boundToken && refusedToken === boundToken) showLoginExpired(loginContext);
  }, [boundToken, refusedToken, loginContext]);
  return <CloudApiContext value={api}>{children}</CloudApiContext>;
}

export const ApiProvider = ({ children, handleLogout }: PropsWithChildren<LogoutProps>) => (
  <LocalRestApiProvider>
    <CloudApiProvider handleLogout={handleLogout}>{children}</CloudApiProvider>
  </LocalRestApiProvider>
);

/** Each new token comes with a new API object. */
export const useApi = (): CloudApi => useContext(CloudApiContext);
