import { createContext, type PropsWithChildren, useContext, useEffect, useRef, useState } from 'react';
import Toast from 'react-native-toast-message';
import { useApi } from './cloud/api/ApiProvider';
import { socket } from './cloud/socket/socket';
import { type ConnectionManagers, createConnectionManagers } from './managers/createConnectionManagers';

type CloudOperations = Omit<ConnectionManagers['cloud'], 'start'>;
type LocalRestOperations = Omit<ConnectionManagers['localRest'], 'start'>;

const CloudConnectionContext = createContext<CloudOperations>({
  initCloudConnection: async () => {},
  initiateCloudConnections: async () => {},
  enableCloudConnectionOnDevice: () => {},
  enableCloudConnectionOnAllDevices: async () => {},
});

const LocalRestConnectionContext = createContext<LocalRestOperations>({
  addNewRestClient: async () => {},
  runRestConnectionDiscoveryInterval: () => {},
});

/** Keeps the devices connected while the app runs. The context values never change, so they cause no renders. */
export function ConnectionProvider({ children }: PropsWithChildren) {
  const api = useApi();
  const latestApi = useRef(api);
  latestApi.current = api;
  const [managers] = useState(() =>
    createConnectionManagers({
      cloudApi: () => latestApi.current,
      channel: socket,
      showToast: (toast) => Toast.show(toast),
    }),
  );
  useEffect(() => managers.start(), [managers]);
  return (
    <CloudConnectionContext value={managers.cloud}>
      <LocalRestConnectionContext value={managers.localRest}>{children}</LocalRestConnectionContext>
    </CloudConnectionContext>
  );
}

export const useCloudConnections = (): CloudOperations => useContext(CloudConnectionContext);

export const useLocalRestConnectionContext = (): LocalRestOperations =>
  useContext(LocalRestConnectionContext);
