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

/** Keeps the devices connected as long as the app runs. Its values never change. */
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

/** Reaching and registering devices through the cloud. */
export const useCloudConnections = (): CloudOperations => useContext(CloudConnectionContext);

/** Finding devices that serve requests at home. */
export const useLocalRestConnectionContext = (): LocalRestOperations =>
  useContext(LocalRestConnectionContext);
