import { createContext, type PropsWithChildren, useContext, useEffect, useMemo } from 'react';
import { useSelector, useStore } from 'react-redux';
import { getAccountToken } from '#/core/account/accountSlice';
import type { StoreState } from '#/core/store/storeAccess';
import { useAlert } from '#/ui/alerts/AlertProvider';
import { LocalRestApiProvider } from '../../localRest/LocalRestApiProvider';
import { type CloudApi, createCloudApi } from './createCloudApi';
import { tellRefusedLogin, useRefusedLogin } from './refusedLogin';

const nobody = { boundToken: '', readAccountToken: () => '', show: () => {}, handleLogout: () => {} };

/** Asks nobody and completes at once. */
const standBy = Object.fromEntries(
  Object.keys(createCloudApi(nobody)).map((name) => [name, async () => ({})]),
) as unknown as CloudApi;

const CloudApiContext = createContext(standBy);

interface LogoutProps {
  /** Logs the user out whose token the cloud refuses. It must not call the cloud in the user's name. */
  handleLogout(): void;
}

function CloudApiProvider({ children, handleLogout }: PropsWithChildren<LogoutProps>) {
  const store = useStore<StoreState>();
  const boundToken = useSelector(getAccountToken);
  const { show } = useAlert();
  const surroundings = useMemo(() => {
    const readAccountToken = () => getAccountToken(store.getState());
    return { boundToken, readAccountToken, show, handleLogout };
  }, [boundToken, store, show, handleLogout]);
  const api = useMemo(() => createCloudApi(surroundings), [surroundings]);
  const refusedToken = useRefusedLogin(({ token }) => token);
  useEffect(() => {
    if (boundToken && refusedToken === boundToken) tellRefusedLogin(surroundings);
  }, [boundToken, refusedToken, surroundings]);
  return <CloudApiContext value={api}>{children}</CloudApiContext>;
}

export const ApiProvider = ({ children, handleLogout }: PropsWithChildren<LogoutProps>) => (
  <LocalRestApiProvider>
    <CloudApiProvider handleLogout={handleLogout}>{children}</CloudApiProvider>
  </LocalRestApiProvider>
);

/** The cloud in the name of the user. A new record comes with every new token. */
export const useApi = (): CloudApi => useContext(CloudApiContext);
