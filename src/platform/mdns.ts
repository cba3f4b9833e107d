import type { MdnsService } from '../../phone/calls';
import { callPhone, phoneEvents, phoneLink } from './phoneLink';

export type { MdnsService };

const running = new Set<string>();

// After a reconnect, the phone no longer knows the scans that were running, so they are started again.
phoneLink.onStateChange((state) => {
  if (state !== 'connected') return;
  for (const type of running) callPhone('mdnsScan', type).catch(() => running.delete(type));
});

/** Scans for services such as "_pmrrest._tcp". A new scan reports known services again. */
export async function startMdnsScan(type: string): Promise<void> {
  await callPhone('mdnsScan', type);
  running.add(type);
}

export async function stopMdnsScan(type: string): Promise<void> {
  running.delete(type);
  await callPhone('mdnsStop', type);
}

export function onMdnsService(type: string, listener: (service: MdnsService) => void): () => void {
  return phoneEvents.mdnsFound.listen((foundType, service) => {
    if (foundType === type) listener(service);
  });
}
