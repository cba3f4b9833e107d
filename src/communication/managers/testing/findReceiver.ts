import type { PretendDevice } from './PretendDevice';
import type { PretendHome } from './PretendHome';

/**
 * Returns what receives a lamp's commands: "the cloud", or one of the named devices at home, such as "the stranger".
 * Throws if the lamp isn't connected.
 */
export function findReceiver(
  home: PretendHome,
  lamp: PretendDevice,
  devicesAtHome: Record<string, PretendDevice>,
): string {
  const [route, linkedAddress] = [home.routeTo(lamp), home.linkedAddressOf(lamp)];
  if (route === 'cloud connected' && linkedAddress === undefined) return 'the cloud';
  const names = Object.keys(devicesAtHome);
  const receiver = names.find((name) => devicesAtHome[name]?.address === linkedAddress);
  if (route !== 'local connected' || !receiver) throw new Error(`The lamp is ${route} (${linkedAddress})`);
  return receiver;
}
